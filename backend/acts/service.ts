import type { ChatMessageType, ServiceRecord } from '../../src/common/api/records/chat.ts'
import { refuse } from '../answer.ts'
import { writeAsAssistant } from '../assistantApi.ts'
import { recallAsService, writeAsService } from '../serviceChatApi.ts'
import type { Person, World } from '../world.ts'
import { personCalled, type Who } from './deeds.ts'

interface Writing {
  /** As the server keeps it: a text has entities, a card is a record. */
  content: string | object
  type?: ChatMessageType
}
const textOf = (content: Writing['content']) => (typeof content === 'string' ? content : JSON.stringify(content))

/** What the platform itself writes to somebody, who is the one that acts here. */
export const serviceDeeds = {
  /** Gets a message of customer service. */
  hearFromService(world: World, user: Person, { content, type = 2, data }: Writing & Pick<ServiceRecord, 'data'>) {
    return writeAsService(world, user, { type, content: textOf(content), data }).id
  },
  /** Customer service takes back a message to him, the newest one unless told. */
  recallFromService: (world: World, user: Person, { id }: { id?: string }) => recallAsService(world, user, id),
  /** Gets a notice of the system assistant. */
  hearFromAssistant: (world: World, user: Person, { content, type = 17 }: Writing) =>
    writeAsAssistant(world, user, type, textOf(content)).id,
  /** Is invited to the team of somebody, by the system assistant. */
  beInvited(world: World, user: Person, { by }: { by: Who }) {
    const team = world.teamOf(personCalled(world, by)) ?? refuse(400, `${by} has no team`)
    const content = `【${team.shortName}】邀请您加入团队，<u>点此加入</u>`
    const invitation = { content, message: `是否加入团队【${team.shortName}】？`, qrCodeId: team.id, qrCodeType: 1 }
    return writeAsAssistant(world, user, 13, JSON.stringify(invitation)).id
  },
}
