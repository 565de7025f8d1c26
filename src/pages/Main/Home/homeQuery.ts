import type { RentalInfoQuery } from '@/common/api/records/tenancy'
import { ALL_DISTRICTS, placeNames, type HomeArea } from './area'

/** What the feed shows. */
export interface HomeQuery {
  area: HomeArea
  /** '' and 0 mean any. */
  houseType: RentalInfoQuery['houseType']
  room: number
  bathroom: number
  rent_min: number
  /** Null for no upper limit. */
  rent_max: number | null
}
export const NO_FILTERS = { houseType: '', room: 0, bathroom: 0, rent_min: 0, rent_max: null } as const

/** The highest rent on the slider, which stands for no limit. */
export const topRent = ({ country }: HomeArea) => (country === 19 ? 10_000 : 1000)

type FeedRequest = Omit<RentalInfoQuery, 'pager'>
const commonParts = ({ area, houseType, room, bathroom, rent_min, rent_max }: HomeQuery) => ({
  country: area.country,
  houseType,
  room,
  bathroom,
  minBudget: rent_min,
  maxBudget: rent_max,
})
/** The request of a list that goes from page to page. */
export const pagedRequest = (query: HomeQuery, firstId: string): FeedRequest => ({
  ...commonParts(query),
  ...placeNames(query.area),
  firstId,
})
/** The request of a feed that begins anew: it leaves out what does not narrow it. */
export function freshRequest(query: HomeQuery, hasDistricts: boolean): FeedRequest {
  const { city, district } = placeNames(query.area)
  const narrowed = district === ALL_DISTRICTS ? '' : district
  if (query.area.country === 20)
    return { ...commonParts(query), ...(hasDistricts ? { city: district, district: narrowed } : { city }) }
  return { ...commonParts(query), city, ...(narrowed && { district: narrowed }) }
}
