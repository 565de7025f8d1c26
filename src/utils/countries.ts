import dayjs from 'dayjs'
import type { Country, Day } from '@/common/api/records/common'

export const countries = { 19: '中国', 20: '英国' } as const
export const currency = { 19: '￥', 20: '￡' } as const

/** Swedish days are written as the server wants them. */
const londonDay = new Intl.DateTimeFormat('sv', { timeZone: 'Europe/London' })
export const todayIn = (country: Country): Day =>
  country === 20 ? londonDay.format(Date.now()) : dayjs().format('YYYY-MM-DD')
