import { randomUUID } from 'node:crypto'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { offerRequests } from './autoContact.ts'
import { now } from './time.ts'
import type { Person, World } from './world.ts'

const OPEN_REQUESTS = 3

/** A renter's own requests. */
export const ownRequestsApi = (world: World) => {
  function checkLeave({ id }: Person) {
    const open = world.requests.filter(({ ownerId, state }) => ownerId === id && state === 1).length
    const left = OPEN_REQUESTS - open
    return { result: left > 0, message: left > 0 ? '' : '您正在匹配的求租已达到上限', leftTenancyCount: left }
  }
  return answers({
    CheckCanAddtenancy: ({ user }) => checkLeave(user),
    AddTenancyRecord({ data, user }) {
      const { result, message } = checkLeave(user)
      if (!result) refuse(400, message)
      const id = randomUUID()
      const request = { ...data, id, ownerId: user.id, addTime: now(), state: 1 } as const
      world.requests.unshift(request)
      offerRequests(world, [request])
      return id
    },
  })
}
