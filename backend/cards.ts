import type { HouseCard, RentType } from '../src/common/api/records/house.ts'
import type { TenancyItem } from '../src/common/api/records/tenancy.ts'
import { businessAreas, cities } from './sample/places.ts'
import { DAY } from './time.ts'
import type { House, RentalRequest, World } from './world.ts'

const periods: Record<RentType, string> = { 25: '月', 26: '周', 27: '日', 28: '年', 29: '晚' }
const money = (amount: number, country: number, type: RentType) =>
  `${country === 20 ? '£' : '¥'}${amount.toLocaleString('en')}/${periods[type]}`

/** A rental request as cards show it. */
export function requestCard(world: World, request: RentalRequest): TenancyItem {
  const owner = world.personById(request.ownerId)!
  const { country, city, hasTargetAddress, businessAreaIds, houseType, room, bathroom } = request
  const addresses = hasTargetAddress ? request.addresses : [] // the app sends them also when they no longer count
  const [place] = addresses
  const [area] = areasOf(request)
  const isRoom = houseType === 'single'
  const district = place?.district ?? area?.districtName ?? ''
  const { region = '' } = cities[city] ?? {}
  return {
    id: request.id,
    user: { id: owner.id, nickName: owner.nickName, headPortrait: owner.headPortrait },
    userGroup: request.userGroup,
    addDate: request.addTime,
    voiceRemarkPath: request.voiceRemarkPath ?? '',
    country,
    city,
    locationDesc: [region, city, district === city ? '' : district].filter(Boolean).join(' '),
    tenancyStr: leaseOf(request),
    leaseTermCanDiscuss: request.leaseTermCanDiscuss,
    rentTypeDescs: {
      rentTypeStr: isRoom ? roomsOf(room) : '整套 ',
      roomStr: isRoom ? (request.shared ? '（可合租）' : '') : `${room}室${bathroom}卫`,
      isRed: isRoom && request.shared,
    },
    tenancyBudgetDescs: money(request.budget, country, request.rentType),
    hasTargetAddress,
    isMultiple: addresses.length > 1,
    location: place?.location ?? '',
    address: place?.address ?? request.detailAddress,
    lat: place?.lat ?? 0,
    lng: place?.lng ?? 0,
    hasBusiness: !hasTargetAddress && businessAreaIds.length > 0,
    isMoreBusiness: businessAreaIds.length > 1,
    businessArea: area ?? null,
    acceptSubwayMatching: request.acceptSubwayMatching,
    acceptBusMatching: request.acceptBusMatching,
  }
}

function leaseOf({ leaseInception, endDate }: RentalRequest) {
  const [, month, day] = leaseInception.split('-').map(Number)
  const days = endDate ? (Date.parse(endDate) - Date.parse(leaseInception)) / DAY : 0
  const months = Math.round(days / 30)
  const long = { 0: '长租', 6: '租半年', 12: '租1年' }[months] ?? `租${months}个月`
  return `${month}月${day}日起，${days && days < 28 ? `租${days}天` : long}`
}

export const areasOf = ({ businessAreaIds }: RentalRequest) =>
  businessAreas
    .filter(({ id }) => businessAreaIds.includes(id))
    .map(({ businessName, districtName }) => ({ businessName, districtName }))

const roomsOf = (count: number) => (count > 1 ? `单间 ${count}间` : '单间')
export const cityOf = (house: House) => house.area?.cityname ?? house.englandCity ?? ''

function sizeOf({ houseType, room, bathroom, bed }: House) {
  if (houseType === 'entire') return `整套 ${room}室${bathroom}卫`
  if (houseType === 'bed') return `床位 ${bed}张床`
  return houseType === 'shared' ? `合租 ${room}间房` : roomsOf(room)
}

/** A house as cards show it. */
export function houseCard(world: World, house: House): HouseCard {
  const { rentCharge, eachRentCharge, country } = house
  const pics = house.filePaths.map(({ path }) => path)
  return {
    id: house.id,
    cover: house.filePaths.find(({ status }) => status)?.path ?? pics[0] ?? '',
    pics,
    position: [cityOf(house), house.area?.district, house.area?.poiname ?? house.detailAddress]
      .filter(Boolean)
      .join(' '),
    addDate: house.addTime,
    leaseInception: house.leaseInception,
    endDate: null,
    houseStr: {
      houseTypeDetailStr: sizeOf(house),
      hasRent: rentCharge > 0,
      rentStr: money(rentCharge, country, house.rentType),
      hasEachRent: house.allowChum && eachRentCharge > 0,
      eachRentStr: money(eachRentCharge, country, house.eachRentType),
    },
    showShared: house.allowChum,
    shortestLease: house.period,
    shortestLeaseIsCustomize: house.periodIsCustomize,
    longestLease: house.maxPeriod ?? 0,
    longestLeaseIsCustomize: house.maxPeriodIsCustomize,
    unlimitMaxPeriod: house.unlimitMaxPeriod,
    userName: world.personById(house.ownerId)?.nickName,
  }
}
