import type { World } from './world.ts'

/**
 * Something that every world has of its own, made when it is first asked for:
 *
 *   const mottos = perWorld(() => new Map<string, string>())
 *   mottos(world).set(user.id, '早睡早起')
 */
export function perWorld<Thing>(make: (world: World) => Thing): (world: World) => Thing {
  const things = new WeakMap<World, { thing: Thing }>()
  return (world) => {
    const known = things.get(world) ?? { thing: make(world) }
    things.set(world, known)
    return known.thing
  }
}
