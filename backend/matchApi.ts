import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { contactOf } from './chats.ts'
import { coinsOf } from './coins.ts'
import { openRequest, payContact, PRICES, rivalOf } from './contacts.ts'
import { freeContacts, matchesOf } from './matches.ts'
import { checkMatch, loseRenter } from './matching.ts'
import { completeMission } from './missions.ts'
import { tellRefused } from './radars.ts'
import type { World } from './world.ts'

export const matchApi = (world: World) =>
  answers({
    CheckMatch: ({ data: { tenancyId, houseId }, user }) =>
      checkMatch(world, user, openRequest(world, tenancyId), houseId),
    GetMatchedTenantCount: ({ user }) => matchesOf(world, user).length,
    DeleteTenant({ data: { uid }, user }) {
      loseRenter(world, user, uid)
      tellRefused(world, user, uid)
    },

    ContactMatchTenant({ data: { tenancyId, isFreeOrder, priceNoTask }, user }) {
      const request = openRequest(world, tenancyId)
      const known = contactOf(world, user, request.ownerId)
      if (known) return known.id
      const free = freeContacts(world)
      if (isFreeOrder && !free.has(user.id)) refuse(1002, '您的特权已使用')
      if (rivalOf(world, user, request.ownerId)) refuse(1010, '来慢啦！该租客已经被联系')
      const price = isFreeOrder ? 0 : priceNoTask ? PRICES.priceNoTask : PRICES.price
      const balance = coinsOf(world, user)
      if (balance < price) refuse(1004, '您的维币余额不足！', balance)
      const { id } = payContact(world, user, request, price)
      if (isFreeOrder) free.delete(user.id)
      if (price === PRICES.price) completeMission(world, user, 'contact')
      return id
    },
  })
