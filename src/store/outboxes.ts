import type { SessionOutbox } from './state'

/** The outboxes with more messages in that of one conversation, which need not be there yet. */
export const addToOutbox = <Message>(
  outboxes: SessionOutbox<Message>[],
  { sessionId, message: added }: SessionOutbox<Message>,
) =>
  outboxes.some((outbox) => outbox.sessionId === sessionId)
    ? outboxes.map((outbox) =>
        outbox.sessionId === sessionId ? { sessionId, message: [...outbox.message, ...added] } : outbox,
      )
    : [...outboxes, { sessionId, message: added }]
