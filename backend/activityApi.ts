import type { Handlers } from '../src/common/api/routes.ts'
import { heardKey } from './orderApi.ts'
import type { Person, World } from './world.ts'

export const activityApi = (world: World): Handlers<Person> => ({
  TenancyVoiceListened: ({ data: { tenancyId }, user }) => void world.heard.add(heardKey(user, tenancyId)),
  TenancyVoiceFinished() {},
})
