import { randomUUID } from 'node:crypto'
import type { MatchBubble } from '../../src/common/api/records/matching.ts'
import { MINUTE, timeOf } from '../time.ts'
import type { Person, World } from '../world.ts'

/** So many minutes after the start of the world the match with this renter runs out. */
export const endings: Record<string, number> = { 韩磊: 2, 谢婷婷: 41, 'Oliver Bennett': 4000, 'Priya Shah': 3000 }

const personCalled = (world: World, name: string) => world.people.find(({ nickName }) => nickName === name)!

/** Who may contact one renter for nothing. */
export const createFreeContacts = (world: World) => new Set([personCalled(world, '王建国').id])

/** What has happened to matches of 王建国 while his app was closed. */
export function createBubbles(world: World): (MatchBubble & { personId: string })[] {
  const { id: personId } = personCalled(world, '王建国')
  const bubbleOf = (renter: Person, bubbleType: 3 | 4 | 5, minutes: number) => {
    const { nickName: name, headPortrait: avatar } = renter
    const message = { name, avatar, time: timeOf(Date.now() - minutes * MINUTE), isDelTenant: true }
    return { id: randomUUID(), personId, bubbleType, message }
  }
  return [
    bubbleOf(personCalled(world, '梁嘉欣'), 5, 1600),
    bubbleOf(personCalled(world, '麦俊豪'), 4, 190),
    bubbleOf(personCalled(world, '区颖诗'), 3, 12),
  ]
}
