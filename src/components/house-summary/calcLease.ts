import type { LeaseLengths } from '@/common/api/records/house'

/** The length of a lease in words: months where the days make whole ones, up to a year. */
export function calcLease(days: number) {
  if (days === 1) return '一天'
  const months = days / 30
  if (months === 6) return '半年'
  if (months === 12) return '一年'
  return Number.isInteger(months) && months > 0 && months < 12 ? `${months}个月` : `${days}天`
}

/** The label and value for the leases that a house is let for. */
export function leaseOf(house: LeaseLengths) {
  const shortest = house.shortestLeaseIsCustomize ? `${house.shortestLease}天` : calcLease(house.shortestLease)
  if (house.unlimitMaxPeriod ?? true) return { label: '最短租期', value: shortest }
  const longest = house.longestLeaseIsCustomize ? `${house.longestLease}天` : calcLease(house.longestLease)
  return { label: '最短／最长租期', value: `${shortest}／${longest}` }
}
