import type { AppContext } from '../../../context.ts'

export type ChatKind = 'contact' | 'customer' | 'system'
type Sent = (sent?: { id: string }, error?: unknown) => void

export interface MessageSender {
  sendMessage(
    content: any,
    type: number,
    timeVisible?: boolean,
    addDate?: string,
    kind?: ChatKind,
    isReSend?: boolean,
    sessionId?: string,
    id?: string | number,
    isExistRecord?: boolean,
    done?: Sent,
  ): void
  /** The hub's method for a type of message, if it has one. */
  getInfoType(kind: ChatKind, type: number): string | undefined
}

export function createMessageSender(_app: AppContext): MessageSender {
  return { sendMessage() {}, getInfoType: () => undefined }
}
