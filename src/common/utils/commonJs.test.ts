import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatDate, matchNoticeFormat, relativeTimeText } from './commonJs'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-03-04T12:00:00') })) // a Wednesday
afterEach(() => void vi.useRealTimers())

test.each([
  ['2026-03-04 11:59:30', '刚刚', '刚刚'],
  ['2026-03-04 12:00:20', '刚刚', '刚刚'], // the server's clock is ahead
  ['2026-03-04 11:30:00', '今天 11:30', '30分钟前'],
  ['2026-03-04 00:00:00', '今天 00:00', '12小时前'],
  ['2026-03-03 23:59:00', '昨天 23:59', '昨天'],
  ['2026-03-02 08:05:00', '星期一 08:05', '2天前'],
  ['2026-02-26 08:05:00', '星期四 08:05', '6天前'],
  ['2026-02-25 08:05:00', '2026-02-25 08:05', '2026-02-25'],
  ['2026-03-05 08:05:00', '2026-03-05 08:05', '2026-03-05'],
  ['今天 11:30', '今天 11:30', '今天 11:30'],
  ['', '', ''],
])('%s is shown as %s and as %s', (time, label, passed) => {
  expect(formatDate(time, true)).toBe(label)
  expect(relativeTimeText(time)).toBe(passed)
})

test('a date stays a date where no label is asked for', () => {
  expect(formatDate('2026-03-04 11:59:30')).toBe('2026-03-04 11:59')
  expect(matchNoticeFormat('2026-03-04 08:05:00')).toBe('08:05')
})
