import { expect, test } from 'vitest'
import { dayLabelOf } from './dayGroups'

test('a label stands above the first entry of each day', () => {
  const summary = { todayCount: 2, yesterdayCount: 1, earlierCount: 1283 }
  const times = ['刚刚', '今天 10:00', '昨天 20:00', '星期一 09:00', '2023-05-01 08:00']
  expect(times.map((time, index) => dayLabelOf(time, times[index - 1], summary))).toEqual([
    { group: '今天', count: 2 },
    undefined,
    { group: '昨天', count: 1 },
    { group: '更早以前', count: 1283 },
    undefined,
  ])
})
