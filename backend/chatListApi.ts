import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { findSession, unreadOf } from './chats.ts'
import type { World } from './world.ts'

/** The list of conversations. */
export const chatListApi = (world: World) =>
  answers({
    /** In the ledger, the order of a contact is known by the conversation that it opened. */
    GetTargetSessionInfo({ data: { orderId }, user }) {
      const session = findSession(world, orderId) ?? refuse(400, '对话不存在')
      return { chatSessionId: session.id, identity: session.renterId === user.id ? 1 : 0 }
    },
    GetUnReadMessageCount: ({ user }) => unreadOf(world, user),
  })
