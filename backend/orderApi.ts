import { answers } from './answers.ts'
import { coinsOf } from './coins.ts'
import { contactRenter, openRequest, PRICES, rivalOf } from './contacts.ts'
import { checkMatch, loseRenter } from './matching.ts'
import { perWorld } from './perWorld.ts'
import type { Person, World } from './world.ts'

/** Voice notes that were heard to their end: who and which request. */
export const heard = perWorld(() => new Set<string>())
export const heardKey = (person: Person, requestId: string) => `${person.id} ${requestId.toLowerCase()}`

export const orderApi = (world: World) =>
  answers({
    CheckSameRoleOrder({ data: { tenancyId }, user }) {
      const { ownerId } = openRequest(world, tenancyId)
      const rival = rivalOf(world, user, ownerId)
      if (!rival) return { isExists: true, desc: '', needDelete: false }
      loseRenter(world, user, ownerId)
      const who = rival.teamId ? `您的同事<b>${rival.nickName}</b>` : '其他出租人'
      return { isExists: false, desc: `<p>该租客已被${who}联系</p><p>请联系其他租客</p>`, needDelete: true }
    },
    /** A note that the user may not play, because his house does not quite fit, need not be heard. */
    CheckListenRecording({ data: { tenancyId }, user }) {
      const request = openRequest(world, tenancyId)
      const isHeard = heard(world).has(heardKey(user, request.id))
      return !request.voiceRemarkPath || isHeard || checkMatch(world, user, request).confirm
    },
    GetPrice: ({ user }) => ({ balance: coinsOf(world, user), ...PRICES }),
    ContactHomeTenant: ({ data: { tenancyId, priceNoTask }, user }) =>
      contactRenter(world, user, openRequest(world, tenancyId), priceNoTask).id,
  })
