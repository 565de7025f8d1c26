import type { DateTime, Day } from '../src/common/api/records/common.ts'

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

const two = (value: number) => String(value).padStart(2, '0')
export function dayOf(time: number): Day {
  const date = new Date(time)
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}
export function timeOf(time: number): DateTime {
  const date = new Date(time)
  return `${dayOf(time)} ${two(date.getHours())}:${two(date.getMinutes())}:${two(date.getSeconds())}`
}
export const sleep = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))
export const now = () => timeOf(Date.now())
export const isToday = (time: DateTime) => time.startsWith(dayOf(Date.now()))
