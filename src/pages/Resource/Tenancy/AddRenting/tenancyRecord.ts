import type { TenancyRecord } from '@/common/api/records/tenancy'
import { wishesOf, type RequestForm } from './rentInfo'
import type { RequestState, Transport } from './useRequestForm'

/** The request as it is published. Both lists of places go along, whichever of them counts. */
export function tenancyRecord(form: RequestForm, allowFarHouse: RequestState['allowFarHouse']): TenancyRecord {
  const wishes = wishesOf(form)
  const { allow, transportationModeArr } = allowFarHouse[wishes.areaStatus ? 1 : 0]
  const accepts = (kind: Transport) => wishes.country === 19 && allow && transportationModeArr.includes(kind)
  return {
    userGroup: wishes.activeName,
    houseType: wishes.houseType as TenancyRecord['houseType'],
    room: wishes.room,
    bathroom: wishes.bathroom,
    leaseInception: wishes.startDate,
    endDate: wishes.endDate,
    country: wishes.country,
    city: wishes.city,
    voiceRemarkPath: form.uploadedRecord,
    hasTargetAddress: wishes.areaStatus !== 0,
    addresses: wishes.areas.map(({ latlng, district, poiname, poiaddress }) => ({
      lat: latlng.lat,
      lng: latlng.lng,
      district,
      location: poiname,
      address: poiaddress,
    })),
    detailAddress: wishes.detailAddress,
    rentType: wishes.rentPeriod,
    budget: wishes.rentCharge,
    businessAreaIds: wishes.business.map(({ id }) => id),
    leaseInceptionType: wishes.startDateType,
    leaseTermCanDiscuss: wishes.allowEndDateDiscuss,
    shared: wishes.allowChum || false,
    acceptBusMatching: accepts('bus'),
    acceptSubwayMatching: accepts('subway'),
  }
}
