import type { TenancyState } from '../../src/common/api/records/tenancy.ts'
import { DAY } from '../time.ts'
import type { Person } from '../world.ts'
import { createRequest } from './requests.ts'

type Wish = Parameters<typeof createRequest>[2]

/** What 李小雨 has looked for before: how many days ago, how it ended, where, and what. */
const rows: [days: number, state: TenancyState, city: string, wish: Wish][] = [
  [3, 3, '深圳市', { group: 'female', budget: 2400, voice: 6 }],
  [9, 4, '深圳市', { group: 'lover', room: 2, budget: 5400, places: 3 }],
  [20, 3, '深圳市', { group: 'female', budget: 1900, places: -1, voice: 9 }],
  [34, 3, '广州市', { group: 'female', room: 1, budget: 3200, places: -3 }],
  [51, 4, '伦敦市', { group: 'female', budget: 240 }],
  [70, 3, '深圳市', { group: 'other', room: 3, bathroom: 2, budget: 8800 }],
  [95, 4, '杭州市', { group: 'female', budget: 2100, shared: true }],
  [130, 3, '深圳市', { group: 'female', budget: 2200 }],
  [170, 4, '上海市', { group: 'female', room: 1, budget: 4600 }],
  [220, 4, '深圳市', { group: 'female', budget: 2000, shared: true }],
  [300, 3, '深圳市', { group: 'lover', room: 1, budget: 4100, places: 2 }],
]

export const createOwnRequests = (renter: Person) =>
  rows.map(([days, state, city, wish], seed) => ({
    ...createRequest(renter, city, wish, Date.now() - days * DAY, seed),
    state,
  }))
