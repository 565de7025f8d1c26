import { computed, type Ref } from 'vue'
import type { PendingMessage } from '@/store'
import { decodeText } from '@/utils/messageText'
import type { ChatMessage } from './message'

const textOf = ({ type, content }: { type: number; content: string }) => `${type} ${decodeText(content)}`
export const readsLike = (one: { type: number; content: string }, other: { type: number; content: string }) =>
  textOf(one) === textOf(other)

/**
 * The history names no local id for texts. So one whose answer was lost has arrived when the user's side has a record that
 * reads the same, is newer than all that stood there when the text was written, and is no other text's. Answers the ids of
 * these records by the local ids of their texts.
 */
export function findArrivals(
  waiting: Readonly<Ref<readonly PendingMessage[]>>,
  records: Readonly<Ref<readonly ChatMessage[]>>,
) {
  function recordsFor({ after, alike = [], ...message }: PendingMessage) {
    const end = records.value.findIndex(({ realId }) => realId === after)
    const newer =
      after === undefined // the history was not there yet
        ? records.value.filter(({ addDate }) => addDate >= message.addDate)
        : records.value.slice(0, end < 0 ? undefined : end)
    const isUnnamed = ({ isOwnerSend, id, realId }: ChatMessage) => isOwnerSend && id === realId && !alike.includes(id)
    return newer.filter((one) => isUnnamed(one) && readsLike(one, message)).reverse()
  }
  return computed(() => {
    const found = new Map<string, string>()
    for (const message of waiting.value) {
      if (message.uploadType) continue // of files the history names them
      const used = new Set(found.values())
      const record = recordsFor(message).find(({ id }) => !used.has(id))
      if (record) found.set(message.id, record.id)
    }
    return found
  })
}
