import type { EachHouseType } from '@/common/api/records/house'
import {
  hasEachRent,
  isLetByRoom,
  leaseEntries,
  MOST_ROOMS,
  mostBathrooms,
  oneTo,
  periods,
  rentCategory,
  rentPeriod,
  rentPeriodIndex,
} from '@/pages/Resource/House/houseForm/encodings'
import { amountText } from '@/utils/amountText'

type Rents = EachHouseType['rentChargeType']
const WHOLE = { rentIndex: 0, rentType: 25, rentCharge: '' } as const
const EACH = { eachRentIndex: 0, eachRentType: 25, eachRentCharge: 0 } as const

export const newHouseType = (): EachHouseType => ({
  houseType: '',
  room: 0,
  rentCategoryValue: [-1, -1, -1],
  minPeriod: { periodIndex: -1, period: 0, tempMinPeriod: '', periodIsCustomize: false },
  allowChum: false,
  rentChargeType: { ...WHOLE, ...EACH },
})

// ---- the kind and its rooms

const kinds = [
  { ...rentCategory[0], unit: ' 室 ' },
  { ...rentCategory[1], unit: ' 间房' },
  { ...rentCategory[2], unit: ' 间' },
] as const
const kindAt = (index = 0) => kinds[Math.max(index, 0)]!
/** The columns for where the wheels stand: only a whole flat has bathrooms of its own. */
export function categoryColumns([kind = 0, rooms = 0]: readonly number[]) {
  const columns = [kinds.map(({ key }) => key), oneTo(MOST_ROOMS, kindAt(kind).unit)]
  return kind > 0 ? columns : [...columns, oneTo(mostBathrooms(rooms + 1), ' 卫')]
}
/** Where the wheels stand once one of them was turned. */
export function turnCategory([kind = 0, rooms = 0, bathrooms = 0]: readonly number[], column: number, to: number) {
  if (!column) return to ? [to, 0] : [0, 0, 0]
  if (column === 2) return [kind, rooms, to]
  return kind > 0 ? [kind, to] : [kind, to, bathrooms < mostBathrooms(to + 1) ? Math.max(bathrooms, 0) : 0]
}
export function chooseCategory(type: EachHouseType, value: number[]) {
  const [kind = 0, rooms = 0, bathrooms = 0] = value
  const { value: houseType } = kindAt(kind)
  if (type.minPeriod.periodIndex < 0) chooseMinPeriod(type, 0)
  if (!rooms) Object.assign(type.rentChargeType, EACH)
  if (houseType !== type.houseType) Object.assign(type.rentChargeType, WHOLE, EACH)
  if (houseType === 'entire') type.bathroom = bathrooms + 1
  const allowChum = houseType !== 'entire' || (rooms > 0 && type.allowChum)
  Object.assign(type, { rentCategoryValue: value, houseType, room: rooms + 1, allowChum })
}
export function roomsText({ houseType, room, bathroom }: EachHouseType) {
  if (houseType === 'entire') return `${room}室${bathroom}卫`
  return houseType === 'shared' ? `${room}间房` : `${room}间`
}
export const kindName = (type: EachHouseType) => kindAt(type.rentCategoryValue[0]).key

// ---- the shortest lease

export const minPeriods = leaseEntries(periods)
export function chooseMinPeriod({ minPeriod }: EachHouseType, index: number) {
  const days = periods[index]
  const { tempMinPeriod, period } = minPeriod
  Object.assign(minPeriod, {
    periodIndex: index,
    periodIsCustomize: days === undefined,
    period: days ?? (tempMinPeriod || period),
  })
}
/** A length that was typed counts once its field is left. Without one the list comes back. */
export function takeTypedPeriod({ minPeriod }: EachHouseType) {
  const period = Number(minPeriod.tempMinPeriod)
  Object.assign(minPeriod, period ? { period } : { period, periodIndex: -1, periodIsCustomize: false })
}
export const leaseText = ({ minPeriod: { period, periodIndex, periodIsCustomize } }: EachHouseType) =>
  periodIsCustomize ? `${period}天` : minPeriods[periodIndex]

// ---- the rents

export const hasWholeRent = (type: EachHouseType) => !isLetByRoom(type)
export function rentLines(type: EachHouseType, sign: string) {
  const { rentType, rentCharge, eachRentType, eachRentCharge }: Rents = type.rentChargeType
  const line = (code: number, amount: number | '') => `${rentPeriod[rentPeriodIndex(code)]}${sign}${amountText(amount)}`
  return [
    hasWholeRent(type) && line(rentType, rentCharge),
    hasEachRent(type) && `每间${line(eachRentType, eachRentCharge)}`,
  ].filter((text) => text !== false)
}

/** What is missing first. */
export function typeGap(type: EachHouseType) {
  const { houseType, minPeriod, rentChargeType: rents } = type
  if (!houseType) return '请选择房型'
  if (!minPeriod.period) return '请选择最短租期'
  if (!Number.isInteger(minPeriod.period)) return '请修改最短租期为整数'
  const isUnpriced = (hasWholeRent(type) && !rents.rentCharge) || (hasEachRent(type) && !rents.eachRentCharge)
  return isUnpriced ? '请填写租金' : ''
}
