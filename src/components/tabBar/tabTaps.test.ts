import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TabName } from '@/store/state'
import { createTabTaps } from './tabTaps'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['two quick taps on the current tab', ['Home', 150, 'Home'], 'double Home'],
  ['two slow ones', ['Home', 250, 'Home'], ''],
  ['a third quick tap begins anew', ['Home', 50, 'Home', 50, 'Home'], 'double Home'],
  ['another tab switches at once, also right after a tap on the current one', ['Home', 50, 'Match'], 'to Match'],
  ['a tab without a double tap', ['Profile', 50, 'Profile'], 'to Profile,to Profile'],
] as [string, (TabName | number)[], string][])('%s', (_, taps, expected) => {
  const seen: string[] = []
  let current: TabName = 'Home'
  const tap = createTabTaps({
    current: () => current,
    hasDouble: (tab) => tab !== 'Profile',
    onSwitch: (tab) => void seen.push(`to ${(current = tab)}`),
    onDouble: (tab) => void seen.push(`double ${tab}`),
  })
  for (const step of taps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step)
    else tap(step)
  }
  expect(seen.join()).toBe(expected)
})
