import type { Html } from '@/common/api/records/common'

/** The server writes the seconds as the whole text of an element. */
const SECONDS = />(\d+)(?=<)/

/** The seconds that a notice counts down from, 0 when it does not. */
export const secondsOf = (notice: Html) => Number(SECONDS.exec(notice)?.[1] ?? 0)

const twoDigits = (value: number) => String(value).padStart(2, '0')
/** The notice with the time left in the place of its seconds. */
export const withTimeLeft = (notice: Html, seconds: number): Html =>
  notice.replace(SECONDS, `>${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`)
