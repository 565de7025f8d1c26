import { answers } from './answers.ts'
import { heard, heardKey } from './orderApi.ts'
import type { World } from './world.ts'

export const activityApi = (world: World) =>
  answers({
    TenancyVoiceListened: ({ data: { tenancyId }, user }) => void heard(world).add(heardKey(user, tenancyId)),
    TenancyVoiceFinished() {},
  })
