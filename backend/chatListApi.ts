import type { ChatSession, ChatSessionQuery } from '../src/common/api/records/chat.ts'
import { sides, type ChatSide } from '../src/common/api/records/common.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { systemSessionOf, unreadNotices } from './assistantApi.ts'
import { countsOf, talksOf, unreadOf } from './chatTabs.ts'
import { findSession, sessionFor, type Session } from './chats.ts'
import { sameId } from './ids.ts'
import { pageOf } from './paging.ts'
import { perWorld } from './perWorld.ts'
import type { Person, World } from './world.ts'

/** The colleagues whose conversations each boss has listed: the list begins anew once one of them has left. */
const listedColleagues = perWorld(() => new Map<string, string[]>())
function hasLostColleague(world: World, { id, teamId }: Person) {
  const colleagues = world.people.filter((person) => person.teamId === teamId && person.id !== id).map((one) => one.id)
  const known = listedColleagues(world).get(id) ?? []
  listedColleagues(world).set(id, colleagues)
  return known.some((colleague) => !colleagues.includes(colleague))
}

const newestOf = ({ messages }: Session) => messages.at(-1)!.addTime

/** The list of conversations. */
export const chatListApi = (world: World) => {
  const rowFor = (session: Session, reader: Person, type: ChatSide): ChatSession => ({
    ...sessionFor(world, session, reader),
    type,
  })
  function rowsFor(user: Person, isTeam: boolean, { type, members, lastChatTime, orderByUnread }: ChatSessionQuery) {
    const rows = talksOf(world, user, type, isTeam)
      .filter(({ reader }) => !members?.length || members.some((id) => sameId(id, reader.id)))
      .filter(({ session }) => !lastChatTime || newestOf(session) >= lastChatTime)
      .sort((one, other) => newestOf(other.session).localeCompare(newestOf(one.session)))
      .map(({ session, reader }) => rowFor(session, reader, type))
    return orderByUnread ? rows.toSorted((one, other) => Number(other.hasUnread) - Number(one.hasUnread)) : rows
  }

  return answers({
    GetMySessions({ args: [isTeamV], data, user }) {
      const needRefresh = data.type === sides.colleagues.chat && hasLostColleague(world, user)
      return {
        page: pageOf(rowsFor(user, isTeamV === 'true', data), data.pager),
        systemSession: data.pager.prev ? undefined : systemSessionOf(world, user),
        needRefresh,
      }
    },
    GetSingleSession({ args: [id, side], user }) {
      const type = Number(side) as ChatSide
      const talk = talksOf(world, user, type).find(({ session }) => sameId(session.id, id))
      return talk ? rowFor(talk.session, talk.reader, type) : refuse(400, '对话不存在')
    },
    GetSessionTabOptions({ user }) {
      const { chatTabs: tabs, ...counts } = countsOf(world, user, unreadNotices(world, user))
      const nonSession = ([0, 1, 2] as const).every((side) => !talksOf(world, user, side).length)
      return { ...counts, tabs, nonSession, showTab: !nonSession, canChangeLayout: !!user.teamId }
    },
    /** In the ledger, the order of a contact is known by the conversation that it opened. */
    GetTargetSessionInfo({ data: { orderId }, user }) {
      const session = findSession(world, orderId) ?? refuse(400, '对话不存在')
      return { chatSessionId: session.id, identity: session.renterId === user.id ? 1 : 0 }
    },
    GetUnReadMessageCount: ({ user }) => unreadOf(world, user, unreadNotices(world, user)),
  })
}
