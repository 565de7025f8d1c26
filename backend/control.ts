import type { ServerCall } from '../src/common/api/hub.ts'
import { endpoints, type Endpoints } from '../src/common/api/index.ts'
import { act, deeds, type DeedName } from './acts.ts'
import { answer, nothing, refuse } from './answer.ts'
import { payOrder } from './orders.ts'
import type { World } from './world.ts'

/** What the app sent. */
export interface LoggedRequest {
  method: string
  /** With its query. */
  path: string
  name?: keyof Endpoints
  headers: Record<string, string>
  body: any
}

/** An answer given in place of the real one. With only a `delay`, the real one comes late. */
export interface CannedAnswer {
  /** A path, or the name of an endpoint. */
  path: string
  /** The HTTP status; 0 cuts the connection. */
  status?: number
  state?: number
  desc?: string
  title?: string
  data?: unknown
  /** Milliseconds. */
  delay?: number
  /** For so many requests, 1 unless told. */
  times?: number
}

/** Takes the answer that was ordered for a request, if any. */
export function takeCanned(answers: CannedAnswer[], path: string, name?: keyof Endpoints) {
  const names = [path, name ?? '', name ? endpoints[name].path : ''].map((known) => known.toLowerCase())
  const found = answers.find((canned) => names.includes(canned.path.toLowerCase()))
  if (found && --found.times! <= 0) answers.splice(answers.indexOf(found), 1)
  return found
}

/** What tests and hands do to a world, by the path below '/dev/'. */
const controls: Record<string, (world: World, body: any) => Response | Promise<Response>> = {
  answer(world, canned: CannedAnswer) {
    world.answers.push({ times: 1, ...canned, path: String(canned.path) })
    return answer(true)
  },
  requests(world, { path = '' }: { path?: string }) {
    const wanted = path.toLowerCase()
    return answer(world.log.filter((one) => one.name === path || one.path.toLowerCase().includes(wanted)))
  },
  pay: (world, { orderCode }: { orderCode: string }) =>
    payOrder(world, orderCode) ? answer(true) : answer(false, { status: 404, state: 400, desc: orderCode }),
  async act(world, { as, deed, ...data }: { as: string; deed: DeedName }) {
    if (!Object.hasOwn(deeds, deed)) refuse(400, `Nobody can ${deed}`)
    return answer(await act(world, as, deed, data as never))
  },
  hub(world, { to, ...call }: { to: string } & ServerCall) {
    const person = world.personByPhone(String(to))
    return person ? answer(world.callHub(person.id, call)) : answer(0, { state: 400, desc: `Nobody has ${to}` })
  },
}
export function control(world: World, path: string, body: unknown) {
  const name = path.replace('/dev/', '')
  return Object.hasOwn(controls, name) ? controls[name]!(world, body ?? {}) : nothing(404)
}
