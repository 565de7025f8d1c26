import type { TopupOrigin } from '@/common/api/records/coin'

/** Where the user decided to buy, as the pages name it and as the server numbers it. */
const origins = [
  ...['', 'index', 'matchContact', 'matchAutoContact', 'matchAutoContactDialog'],
  ...['plusJumpToUsage', 'profile', 'mission', 'AppPush'],
]
export const originOf = (name: string) => (name ? (origins.indexOf(name) as TopupOrigin) : undefined)
