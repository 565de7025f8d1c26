import type { EachHouseType, HouseInfo } from '@/common/api/records/house'
import type { AppContext } from '@/context'
import { enterOnce } from '@/pages/Resource/House/houseForm/enterOnce'

/** One type of house at one place. */
interface BatchHouse {
  place: HouseInfo['eachHouseInfo'][number]
  type: EachHouseType
}

/** Amounts that were left empty are sent as 0. */
function priced(type: EachHouseType): EachHouseType {
  const { rentCharge, eachRentCharge } = type.rentChargeType
  const amounts = { rentCharge: rentCharge || 0, eachRentCharge: eachRentCharge || 0 }
  return { ...type, rentChargeType: { ...type.rentChargeType, ...amounts } }
}
const housesOf = ({ eachHouseInfo }: HouseInfo): BatchHouse[] =>
  eachHouseInfo.flatMap(({ eachHouseType = [], ...place }) =>
    eachHouseType.map((type) => ({ place, type: priced(type) })),
  )
const placesOf = (houses: BatchHouse[]) =>
  [...new Set(houses.map(({ place }) => place))].map((place) => ({
    ...place,
    eachHouseType: houses.filter((house) => house.place === place).map(({ type }) => type),
  }))

/** Enters the houses of a batch, at a second try only those that the server has not taken. */
export async function enterBatch(app: AppContext, houseInfo: HouseInfo) {
  const enter = enterOnce(
    app,
    (...houses: BatchHouse[]) =>
      app.api.AddSimpleHouseInfo({ country: houseInfo.country, eachHouseInfo: placesOf(houses) }),
    ({ place, type: { minPeriod, rentChargeType } }) => ({
      place: 'city' in place ? place.englandPoiname : place.location.poiname,
      period: minPeriod.period,
      rentCharge: Number(rentChargeType.rentCharge),
      eachRentCharge: Number(rentChargeType.eachRentCharge),
    }),
  )
  await enter(...housesOf(houseInfo))
}
