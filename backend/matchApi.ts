import { answers } from './answers.ts'
import { contactOf, openRequest } from './contacts.ts'
import { checkMatch, fittingHouses } from './matching.ts'
import type { World } from './world.ts'

export const matchApi = (world: World) =>
  answers({
    CheckMatch: ({ data: { tenancyId, houseId }, user }) =>
      checkMatch(world, user, openRequest(world, tenancyId), houseId),
    GetMatchedTenantCount({ user }) {
      const matched = world.requests.filter(
        (request) =>
          request.state === 1 && !contactOf(world, user, request.ownerId) && fittingHouses(world, user, request).length,
      )
      return new Set(matched.map(({ ownerId }) => ownerId)).size
    },
  })
