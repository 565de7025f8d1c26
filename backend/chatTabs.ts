import type { ChatTab } from '../src/common/api/records/chat.ts'
import { sides, type ChatSide, type Side } from '../src/common/api/records/common.ts'
import { isOfTeam, unreadIn, type Session } from './chats.ts'
import type { Person, World } from './world.ts'

interface Talk {
  session: Session
  /** Whose side of it is seen: the user's own, or a colleague's. */
  reader: Person
}

/** The conversations on one side of somebody's chat list. A member of a team has those of the team and his own. */
export function talksOf(world: World, user: Person, side: ChatSide, isTeam?: boolean): Talk[] {
  const own = (session: Session) =>
    session.landlordId === user.id && (isTeam === undefined || !user.teamId || isOfTeam(world, session) === isTeam)
  if (side === sides.renter.chat)
    return world.sessions.filter(({ renterId }) => renterId === user.id).map((session) => ({ session, reader: user }))
  if (side === sides.letting.chat) return world.sessions.filter(own).map((session) => ({ session, reader: user }))
  if (world.teamOf(user)?.bossId !== user.id) return []
  return world.sessions
    .map((session) => ({ session, reader: world.personById(session.landlordId)! }))
    .filter(({ session, reader }) => reader.id !== user.id && reader.teamId === user.teamId && isOfTeam(world, session))
}

/** What waits on each side of somebody's chat list. The assistant's conversation is on both of his own. */
export function countsOf(world: World, user: Person, systemUnReadCount: number) {
  const count = (side: Side, talks: Talk[], withAssistant = false): ChatTab => ({
    tabId: sides[side].tab,
    unreadCount:
      talks.reduce((sum, { session, reader }) => sum + unreadIn(session, reader), 0) +
      (withAssistant ? systemUnReadCount : 0),
    sessionCount: talks.length + (withAssistant ? 1 : 0),
  })
  const talks = (side: Side, isTeam?: boolean) => talksOf(world, user, sides[side].chat, isTeam)
  const isBoss = world.teamOf(user)?.bossId === user.id
  return {
    chatTabs: [
      count('letting', talks('letting'), true),
      count('renter', talks('renter'), true),
      ...(isBoss ? [count('colleagues', talks('colleagues'))] : []),
    ],
    systemUnReadCount,
    ...(user.teamId && {
      ownerTab: count('letting', talks('letting', false)),
      teamTab: count('letting', talks('letting', true)),
    }),
  }
}

/** All that somebody has not read, the assistant's notices among them. */
export const unreadOf = (world: World, user: Person, systemUnReadCount: number) =>
  [...talksOf(world, user, sides.letting.chat), ...talksOf(world, user, sides.renter.chat)].reduce(
    (sum, { session, reader }) => sum + unreadIn(session, reader),
    systemUnReadCount,
  )
