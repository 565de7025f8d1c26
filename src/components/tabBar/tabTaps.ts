import type { TabName } from '@/store/state'

interface TabTaps {
  current: () => TabName
  /** A double tap on this tab means something. */
  hasDouble: (tab: TabName) => boolean
  onSwitch: (tab: TabName) => void
  onDouble: (tab: TabName) => void
}
const DOUBLE_MS = 200

/** A tap on another tab switches at once; two quick taps on the current one are told apart, a single one does nothing. */
export function createTabTaps({ current, hasDouble, onSwitch, onDouble }: TabTaps) {
  let first: { tab: TabName; time: number } | undefined
  return (tab: TabName) => {
    const isSecond = first?.tab === tab && Date.now() - first.time < DOUBLE_MS
    first = undefined
    if (tab !== current() || !hasDouble(tab)) return onSwitch(tab)
    if (isSecond) onDouble(tab)
    else first = { tab, time: Date.now() }
  }
}
