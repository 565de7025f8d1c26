import { randomUUID } from 'node:crypto'
import { sides } from '../src/common/api/records/common.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { offerRequests } from './autoContact.ts'
import { sameId } from './ids.ts'
import { closeRequest, deleteRequest, isDeleted, ownPage } from './ownRequests.ts'
import { now } from './time.ts'
import { takeSide, type Person, type World } from './world.ts'

const OPEN_REQUESTS = 3

/** A renter's own requests. */
export const ownRequestsApi = (world: World) => {
  function checkLeave({ id }: Person) {
    const open = world.requests.filter(({ ownerId, state }) => ownerId === id && state === 1).length
    const left = OPEN_REQUESTS - open
    return { result: left > 0, message: left > 0 ? '' : '您正在匹配的求租已达到上限', leftTenancyCount: left }
  }
  const ownRequest = (user: Person, wanted: string) =>
    world.requests.find((one) => one.ownerId === user.id && sameId(one.id, wanted) && !isDeleted(world, one)) ??
    refuse(400, '该求租已删除')
  return answers({
    GetSeftTenancies: ({ data, user }) => ownPage(world, user, data).result,
    GetSeftTenanciesV2: ({ data, user }) => ownPage(world, user, data),
    CancelTenancyMatch({ data: { id }, user }) {
      const request = ownRequest(user, id)
      if (request.state !== 1) refuse(400, '您已经取消匹配')
      closeRequest(world, request, 3)
    },
    RemoveTenancy: ({ data: { id }, user }) => deleteRequest(world, ownRequest(user, id)),
    CheckCanAddtenancy: ({ user }) => checkLeave(user),
    AddTenancyRecord({ data, user }) {
      const { result, message } = checkLeave(user)
      if (!result) refuse(400, message)
      const id = randomUUID()
      const request = { ...data, id, ownerId: user.id, addTime: now(), state: 1 } as const
      world.requests.unshift(request)
      takeSide(user, sides.renter.role)
      offerRequests(world, [request])
      return id
    },
  })
}
