import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { houseCard } from './cards.ts'
import { bubbles, openRequest } from './contacts.ts'
import { fittingHouses } from './matching.ts'
import type { World } from './world.ts'

/** The renters whose requests fit a landlord's houses. */
export const matchedRentersApi = (world: World) =>
  answers({
    GetMatchedHouse({ data: { tenancyId }, user }) {
      const [house] = fittingHouses(world, user, openRequest(world, tenancyId))
      return house ? houseCard(world, house) : refuse(400, '没有符合的房源')
    },
    GetBubbleMessages: ({ user }) =>
      bubbles(world)
        .filter(({ personId }) => personId === user.id)
        .map(({ id, bubbleType, message }) => ({ id, bubbleType, message })),
    ReadBubbleMessage({ data: { ids } }) {
      const left = bubbles(world).filter(({ id }) => !ids.includes(id))
      bubbles(world).splice(0, Infinity, ...left)
    },
  })
