import type { Handlers } from '../src/common/api/routes.ts'
import type { Person, World } from './world.ts'

export const appPushApi = (world: World): Handlers<Person> => ({
  AddPushClient({ data: { clientId } }) {
    if (!world.pushClients.has(clientId)) world.pushClients.set(clientId, '')
  },
  BindPushClientId: ({ data: { clientId }, user }) => void world.pushClients.set(clientId, user.id),
  UnbindPushClientId: ({ data: { clientId } }) => void world.pushClients.set(clientId, ''),
  CheckAppPushRebind: () => null,
  CheckDeviceDisable: () => false,
  AppPushMsgClicked() {},
})
