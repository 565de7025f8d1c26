import { answers } from './answers.ts'
import { completeMission } from './missions.ts'
import { heard, heardKey } from './orderApi.ts'
import type { World } from './world.ts'

export const activityApi = (world: World) =>
  answers({
    TenancyVoiceListened: ({ data: { tenancyId }, user }) => void heard(world).add(heardKey(user, tenancyId)),
    TenancyVoiceFinished() {},
    /** The countdown on the page of automatic contact has run out. */
    MissionAutoContactGetReward: ({ user }) => completeMission(world, user, 'autoContact'),
  })
