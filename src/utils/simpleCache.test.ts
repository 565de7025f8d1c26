import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStorage } from '@/platform/storage'
import { createSimpleCache } from './simpleCache'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-04T23:59:30') }))
afterEach(() => void vi.useRealTimers())
const pass = (seconds: number) => void vi.advanceTimersByTime(seconds * 1000)

function start() {
  const storage = createStorage(() => {
    throw new Error('nothing is kept')
  })
  return { storage, cache: createSimpleCache(storage) }
}

test('a value lives through the second of its expiry', () => {
  const { storage, cache } = start()
  cache.put('a', { b: 1 }, 60)
  cache.put('short', 'x', 1.5)
  cache.put('kept', 'x', 60)
  cache.put('kept', 'y')
  pass(1)
  expect(cache.get('short')).toBe('x')
  pass(59)
  expect(cache.get('a')).toEqual({ b: 1 })
  expect(cache.get('short')).toBe(false)
  pass(1)
  expect(cache.get('a', 'missing')).toBe('missing')
  expect(cache.get('a')).toBe(false)
  pass(999_999)
  expect(storage.keys()).toEqual(['kept'])
  expect(cache.get('kept')).toBe('y')
})

test('a value of the day ends at midnight, also after it was set aside', () => {
  const { cache } = start()
  cache.putCurrentDay('today', 'x')
  const aside = cache.breakCache('today')
  cache.remove('today')
  pass(30)
  expect(cache.get('today')).toBe(false)
  cache.continueCache(aside)
  expect(cache.get('today')).toBe('x')
  pass(1)
  expect(cache.get('today')).toBe(false)
})

test.each([
  [0, undefined, false],
  [false, 'x', 'x'],
  ['', 0, false],
  ['', [], false],
  ['', ['x'], ['x']],
])('%j with the default %j reads as %j', (value, missing, expected) => {
  const { cache } = start()
  cache.put('a', value)
  expect(cache.get<unknown>('a', missing)).toEqual(expected)
})
