import type { Handlers } from '../src/common/api/routes.ts'
import type { RentalInfoQuery } from '../src/common/api/records/tenancy.ts'
import { areasOf, houseCard, requestCard } from './cards.ts'
import { contactOf, openRequest } from './contacts.ts'
import { fittingHouses } from './matching.ts'
import { refuse } from './answer.ts'
import { businessAreas, cities, isCityOf } from './sample/places.ts'
import { sameId } from './ids.ts'
import type { Person, RentalRequest, World } from './world.ts'

const OPEN_REQUESTS = 3
const ANY = ['', '全部区域']

/** A filter of the feed. A city may come as the district, too. */
function isWanted(request: RentalRequest, query: RentalInfoQuery) {
  const { city, district = '', houseType, room, bathroom, minBudget, maxBudget } = query
  const districts = request.hasTargetAddress
    ? request.addresses.map((place) => place.district)
    : areasOf(request).map(({ districtName }) => districtName)
  const kind = request.shared ? 'shared' : request.houseType
  return (
    request.country === query.country &&
    (ANY.includes(city) || isCityOf(request.city, city)) &&
    (ANY.includes(district) || district === request.city || districts.includes(district)) &&
    (!houseType || houseType === kind) &&
    (!room || room === request.room) &&
    (!bathroom || bathroom === request.bathroom) &&
    request.budget >= minBudget &&
    (maxBudget === null || request.budget <= maxBudget)
  )
}

export const rentalListApi = (world: World): Handlers<Person> => {
  const requestOf = (id: string) => world.requestById(id) ?? refuse(400, '该求租信息不存在')

  return {
    CheckCanAddtenancy({ user }) {
      const open = world.requests.filter(({ ownerId, state }) => ownerId === user.id && state === 1).length
      const left = OPEN_REQUESTS - open
      return { result: left > 0, message: left > 0 ? '' : '您正在匹配的求租已达到上限', leftTenancyCount: left }
    },
    GetBusinessAreas({ data: { city } }) {
      const areas = businessAreas.filter((area) => area.city === city)
      return [...new Set(areas.map(({ districtName }) => districtName))].map((name) => ({
        name,
        business: areas
          .filter(({ districtName }) => districtName === name)
          .map(({ id, businessName }) => ({ id, name: businessName })),
      }))
    },
    HasBusOrSubWay: ({ data: { city } }) => ({ hasBus: city in cities, hasSubway: city in cities }),

    GetRentalInfo({ data, user }) {
      const { pager, firstId } = data
      const isShown = (request: RentalRequest) => request.state === 1 && !contactOf(world, user, request.ownerId)
      const from = pager.prev ? world.requests.findIndex(({ id }) => sameId(id, pager.prev)) + 1 : 0
      const found = world.requests.slice(from).filter((request) => isShown(request) && isWanted(request, data))
      const first = world.requestById(firstId)
      const firstExists = !!first && isShown(first)
      const rows = firstExists ? [first, ...found.filter((request) => request !== first)] : found
      const contact = first && contactOf(world, user, first.ownerId)
      return {
        result: rows.slice(0, pager.pageSize).map((request) => requestCard(world, request)),
        firstExists,
        tenancyCardInfo: contact && { status: 2, sessionId: contact.id, errorMsg: '您已联系过该租客' },
        firstUnFindConfirm: firstId && !firstExists ? '该租客已取消求租' : '',
      }
    },
    GetRentalDetailById: ({ args: [id] }) => requestCard(world, requestOf(id)),
    GetRentalAddress: ({ args: [id] }) => requestOf(id).addresses,
    GetBusinessAreasById: ({ args: [id] }) => areasOf(requestOf(id)),
    GetOtherTenancies: ({ args: [userId], data: { excludedId } }) =>
      world.requests
        .filter(({ id, ownerId, state }) => sameId(ownerId, userId) && !sameId(id, excludedId) && state === 1)
        .map((request) => requestCard(world, request)),

    GetMatchedHouse({ data: { tenancyId }, user }) {
      const [house] = fittingHouses(world, user, openRequest(world, tenancyId))
      return house ? houseCard(world, house) : refuse(400, '没有符合的房源')
    },
    AddReadTenancyRecord() {},
    AddClickedRecording() {},
    GetBubbleMessages: ({ user }) =>
      world.bubbles
        .filter(({ personId }) => personId === user.id)
        .map(({ id, bubbleType, message }) => ({ id, bubbleType, message })),
    ReadBubbleMessage({ data: { ids } }) {
      world.bubbles = world.bubbles.filter(({ id }) => !ids.includes(id))
    },
  }
}
