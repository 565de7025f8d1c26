import { refuse } from '../answer.ts'
import { offerRequests } from '../autoContact.ts'
import { cityOf } from '../cards.ts'
import { contactRenter, openRequest } from '../contacts.ts'
import { endMatch } from '../matches.ts'
import { rentOf } from '../matching.ts'
import { closeRequest } from '../ownRequests.ts'
import { createRequest, newestFirst } from '../sample/requests.ts'
import { MINUTE } from '../time.ts'
import type { House, Person, RentalRequest, World } from '../world.ts'
import { newPeople, personCalled, type Who } from './deeds.ts'

export const requestOf = (world: World, { id, nickName }: Person): RentalRequest =>
  world.requests.find(({ ownerId, state }) => ownerId === id && state === 1) ??
  refuse(400, `${nickName} looks for nothing`)

/** So many new renters, each with a request in a city. */
export function newRenters(world: World, count: number, city: string, wish: Parameters<typeof createRequest>[2]) {
  const renters = newPeople(world, count, { side: 2 })
  const requests = renters.map((renter, n) => createRequest(renter, city, wish, Date.now() - n * 7 * MINUTE, n))
  world.requests.push(...requests)
  world.requests.sort(newestFirst)
  return renters
}
/** So many new renters, each of whom looks for what a house offers. */
export function rentersFor(world: World, house: House, count: number) {
  const { country, houseType, userGroup } = house
  const { rentCharge: budget, rentType } = rentOf(house)
  const room = houseType === 'entire' ? house.room : 0
  const group = userGroup === 'nolimit' ? 'female' : userGroup
  return newRenters(world, count, cityOf(house), { country, room, budget, rentType, group })
}

export const matchingDeeds = {
  /** Pays for a renter and opens the conversation, as the app does it, with all its refusals. */
  contact(world: World, user: Person, { renter }: { renter: Who }) {
    const request = openRequest(world, requestOf(world, personCalled(world, renter)).id)
    return { sessionId: contactRenter(world, user, request, false).id }
  },
  /** So many new renters look for what one of the user's houses offers. */
  addMatchedRenters(world: World, user: Person, { count }: { count: number }) {
    const [house] = world.housesOf(user)
    if (!house) return refuse(400, `${user.nickName} has no house`)
    const renters = rentersFor(world, house, count)
    offerRequests(
      world,
      renters.map((renter) => requestOf(world, renter)),
    )
    return renters.map(({ id }) => id)
  },
  /** The renter's open request ends; unless told, because its time is over. */
  endRequest(world: World, user: Person, { state = 4 }: { state?: 3 | 4 }) {
    closeRequest(world, requestOf(world, user), state)
  },
  /** The renter wants no contact with a landlord to whom he is matched. */
  refuseContact(world: World, user: Person, { landlord }: { landlord: Who }) {
    endMatch(world, personCalled(world, landlord), user, 'RefuseToContact')
  },
}
