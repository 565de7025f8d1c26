import dayjs from 'dayjs'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const WEEKDAYS = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六']

type Time = string | number | Date

/** How many midnights lie between a time and now. */
const daysSince = (time: dayjs.Dayjs) => dayjs().startOf('day').diff(time.startOf('day'), 'day')
const isJustNow = (time: dayjs.Dayjs) => Math.abs(Date.now() - time.valueOf()) < MINUTE_MS

/**
 * 'YYYY-MM-DD HH:mm'. As a label also '刚刚', '今天 08:30', '昨天 08:30' or '星期一 08:30'. What is no time, such as a text
 * that is a label already, stays.
 */
export function formatDate(value: Time, isLabel = false) {
  const time = dayjs(value)
  if (!time.isValid()) return String(value ?? '')
  const days = daysSince(time)
  if (!isLabel || days < 0 || days > 6) return time.format('YYYY-MM-DD HH:mm')
  if (isJustNow(time)) return '刚刚'
  return `${['今天', '昨天'][days] ?? WEEKDAYS[time.day()]} ${time.format('HH:mm')}`
}

/** '刚刚', '5分钟前', '3小时前', '昨天', '4天前', then the date. */
export function relativeTimeText(value: Time) {
  const time = dayjs(value)
  if (!time.isValid()) return String(value ?? '')
  if (isJustNow(time)) return '刚刚'
  const passed = Date.now() - time.valueOf()
  const days = daysSince(time)
  if (passed < 0 || days > 6) return time.format('YYYY-MM-DD')
  if (passed < HOUR_MS) return `${Math.floor(passed / MINUTE_MS)}分钟前`
  if (days === 0) return `${Math.floor(passed / HOUR_MS)}小时前`
  return days === 1 ? '昨天' : `${days}天前`
}

/** A time of today, on a notice. */
export const matchNoticeFormat = (value: Time) => (isJustNow(dayjs(value)) ? '刚刚' : dayjs(value).format('HH:mm'))
