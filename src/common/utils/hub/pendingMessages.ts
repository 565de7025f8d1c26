import type { AppContext } from '@/context'
import { types_mu, type PendingMessage, type SessionOutbox, type State } from '@/store'
import { addToOutbox } from '@/store/outboxes'

interface Named {
  id: string
}
const has = (messages: Named[], id: string) => messages.some((message) => message.id === id)
const inSessions = (outboxes: SessionOutbox<Named>[], id: string) => outboxes.some(({ message }) => has(message, id))

const without = <Message extends Named>(messages: Message[], id: string) =>
  messages.filter((message) => message.id !== id)
const withoutIn = <Message extends Named>(outboxes: SessionOutbox<Message>[], id: string) =>
  outboxes
    .map(({ sessionId, message }) => ({ sessionId, message: without(message, id) }))
    .filter(({ message }) => message.length)

const isListed = (state: State, id: string) =>
  has(state.noSendCustomerRecord, id) ||
  has(state.noSendCustomerFile, id) ||
  inSessions(state.noSendContactRecord, id) ||
  inSessions(state.noSendContactFile, id)

/** Keeps a message until the server has it. A file that waits in an outbox already stays there alone. */
export function keepMessage({ $store: { state, commit } }: AppContext, message: PendingMessage, sessionId?: string) {
  if (isListed(state, message.id)) return
  if (sessionId === undefined) {
    return commit(types_mu.UPDATENOSENDCUSTOMERRECORD, [...state.noSendCustomerRecord, message])
  }
  commit(types_mu.UPDATENOSENDCONTACTRECORD, addToOutbox(state.noSendContactRecord, { sessionId, message: [message] }))
}

/** The file is no longer on its way; it stays in its outbox. */
export function endUpload({ $store: { state, commit } }: AppContext, id: string) {
  const { uploadingCustomerFile: service, uploadingContactFile: contact } = state
  if (has(service, id)) commit(types_mu.UPDATEUPLOADINGCUSTOMERFILE, without(service, id))
  if (inSessions(contact, id)) commit(types_mu.UPDATEUPLOADINGCONTACTFILE, withoutIn(contact, id))
}

/** The server has the message: it leaves every outbox. */
export function settleMessage(app: AppContext, id: string) {
  const { state, commit } = app.$store
  if (!isListed(state, id)) return
  const { noSendCustomerRecord, noSendCustomerFile, noSendContactRecord, noSendContactFile } = state
  if (has(noSendCustomerRecord, id)) commit(types_mu.UPDATENOSENDCUSTOMERRECORD, without(noSendCustomerRecord, id))
  if (has(noSendCustomerFile, id)) commit(types_mu.UPDATENOSENDCUSTOMERFILE, without(noSendCustomerFile, id))
  if (inSessions(noSendContactRecord, id))
    commit(types_mu.UPDATENOSENDCONTACTRECORD, withoutIn(noSendContactRecord, id))
  if (inSessions(noSendContactFile, id)) commit(types_mu.UPDATENOSENDCONTACTFILE, withoutIn(noSendContactFile, id))
  endUpload(app, id)
  commit(types_mu.DELETEINVOCATIONIDS, id)
}
