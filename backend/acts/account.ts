import type { Person, World } from '../world.ts'

interface Elsewhere {
  /** Shown at once where the app is open. Without it, only the next call tells. */
  notice?: string
}

export const accountDeeds = {
  /** Signs in on another phone. The sessions of all others end: whatever they ask next gets state 1008. */
  signInElsewhere(world: World, user: Person, { notice }: Elsewhere) {
    if (notice) world.callHub(user.id, { target: 'InAppForceout', arguments: [notice] })
    world.endSessions(user)
  },
}
