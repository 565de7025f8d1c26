import type { Endpoints } from '../../src/common/api/index.ts'
import type { Handlers } from '../../src/common/api/routes.ts'
import { refuse } from '../answer.ts'
import { createHandlers } from '../handlers.ts'
import type { Person, World } from '../world.ts'

type CallOf<Name extends keyof Endpoints> = Parameters<NonNullable<Handlers<Person>[Name]>>[0]
/** The path arguments and the data as the back-end gets them. */
type Call = { [Name in keyof Endpoints]: { endpoint: Name } & Partial<Omit<CallOf<Name>, 'user'>> }[keyof Endpoints]

export const appDeeds = {
  /** Does what the app does by calling an endpoint. Answers what it answers. */
  call(world: World, user: Person, { endpoint, args = [], data = {} }: Call): unknown {
    const handler = createHandlers(world)[endpoint] as ((call: object) => unknown) | undefined
    return handler ? handler({ args, data, user }) : refuse(400, endpoint)
  },
}
