import { watch } from 'vue'
import { messageTypes, type VoiceClip } from '@/common/api/records/chat'
import type { ReceivedMessages } from '@/common/utils/hub/frames'
import { endUpload, settleMessage } from '@/common/utils/hub/pendingMessages'
import { tokenFor } from '@/common/utils/request/headers'
import { faultText } from '@/common/utils/request/logText'
import { isServerReachable, uploadVoice } from '@/common/utils/upload'
import type { AppContext } from '@/context'
import { whenIdle } from '@/platform/whenIdle'
import { types_mu, type PendingMessage, type SessionOutbox } from '@/store'

/**
 * Uploads and sends the pictures and voice notes that the chats put into the store's file outboxes. A file stays there
 * until the server has the message, so it outlives a lost connection and a restart.
 */
export interface Outbox {
  /** Listens to the hub and watches the store for as long as the app lives. Once, at launch. */
  watchOutbox(): void
}

const CONFIRMED = 200
/** ms that a file which is uploaded waits for the one before it. */
const TURN_MS = 10_000
const isStored = (path: string) => /^\/?uploads\//.test(path)

export function createOutbox(app: AppContext): Outbox {
  /** Ids of the files on their way: each goes once, whoever asks for it. */
  const running = new Set<string>()

  async function uploadPicture({ content, uploadType = 7 }: PendingMessage) {
    if (isStored(content)) return content
    const { success, desc } = await app.root.uploadPhotoAll(0, [content], uploadType)
    if (!success[0]) throw new Error(desc ?? 'The picture was not uploaded')
    return success[0]
  }
  async function uploadNote({ content }: PendingMessage, checkSender: () => void) {
    const { url: path } = JSON.parse(content) as VoiceClip
    if (isStored(path)) return content
    if (!(await isServerReachable(app))) throw new Error('The server cannot be reached')
    checkSender()
    const { url, duration } = await uploadVoice(app, path, 8)
    return JSON.stringify({ url, duration })
  }

  /** Without a session it goes to customer service. It is uploaded at once, and sent after what `before` stands for. */
  async function sendPicSocket(message: PendingMessage, isReSend: boolean, sessionId?: string, before?: Promise<void>) {
    const { id, type, timeVisible, addDate } = message
    if (running.has(id)) return
    running.add(id)
    const sender = tokenFor(app)
    function checkSender() {
      if (tokenFor(app) !== sender) throw new Error('The account has changed')
    }
    try {
      const content = await (type === messageTypes.voice ? uploadNote(message, checkSender) : uploadPicture(message))
      await Promise.race([before, new Promise((go) => setTimeout(go, TURN_MS))])
      checkSender()
      const kind = sessionId === undefined ? 'customer' : 'contact'
      const done = (sent?: object) => void (sent || endUpload(app, id))
      app.$utils.sendMessage(content, type, timeVisible, addDate, kind, isReSend, sessionId, id, false, done)
    } catch (error) {
      console.warn('A file was not sent:', faultText(error))
      endUpload(app, id)
    } finally {
      running.delete(id)
    }
  }

  const reUploadFileCustomer = (message: PendingMessage) => void sendPicSocket(message, true)
  const reUploadFileContact = ({ sessionId, message }: { sessionId: string; message: PendingMessage }) =>
    void sendPicSocket(message, true, sessionId)

  /** The last file of each chat, until it has been sent or has failed. */
  const last = new Map<string | undefined, Promise<void>>()
  /** They arrive in the order in which they were chosen, unless one hangs. */
  const sendInOrder = (message: PendingMessage, sessionId?: string) =>
    last.set(sessionId, sendPicSocket(message, false, sessionId, last.get(sessionId)))

  function hubChanged(isUp: boolean) {
    const { uploadingContactFile, noSendContactFile } = app.$store.state
    if (isUp) {
      const queued = idsIn(uploadingContactFile)
      for (const { sessionId, message } of filesIn(noSendContactFile))
        if (queued.has(message.id)) reUploadFileContact({ sessionId, message })
      return
    }
    app.$store.commit(types_mu.UPDATEUPLOADINGCUSTOMERFILE, [])
    app.$store.commit(types_mu.UPDATEUPLOADINGCONTACTFILE, [])
  }

  /** What was sent, or is of somebody who has left for good, has no use any more. */
  async function removeSentFiles() {
    const { phone, storage } = app
    const kept = await phone.files.kept()
    const plain = (text: string) => text.replaceAll('\\', '') // a voice note is JSON within JSON
    const waiting = plain(JSON.stringify((['customerFile', 'contactFile', 'unfinished'] as const).map(storage.get)))
    await Promise.all(kept.filter((path) => !waiting.includes(plain(path))).map(phone.files.remove))
  }

  function watchOutbox() {
    const { $store, events } = app
    function executeMessage([completions]: ReceivedMessages) {
      for (const { invocationId, state, data } of completions.messages) {
        if (state !== CONFIRMED) endUpload(app, invocationId)
        else if (data) settleMessage(app, invocationId)
      }
    }
    events.on('receiveMessage', executeMessage)
    events.on('reUploadFileCustomer', reUploadFileCustomer)
    events.on('reUploadFileContact', reUploadFileContact)
    watch(
      () => $store.state.noSendCustomerFile,
      (files, before) => {
        for (const message of files) if (!before.some(({ id }) => id === message.id)) sendInOrder(message)
      },
    )
    watch(
      () => $store.state.noSendContactFile,
      (outboxes, before) => {
        const known = idsIn(before)
        for (const { sessionId, message } of filesIn(outboxes))
          if (!known.has(message.id)) sendInOrder(message, sessionId)
      },
    )
    watch(() => $store.state.websocketStatus, hubChanged)
    watch(
      () => $store.state.token,
      () => void whenIdle(removeSentFiles),
      { immediate: true },
    )
  }
  return { watchOutbox }
}

const filesIn = <File>(outboxes: SessionOutbox<File>[]) =>
  outboxes.flatMap(({ sessionId, message: files }) => files.map((message) => ({ sessionId, message })))
const idsIn = (outboxes: SessionOutbox<{ id: string }>[]) => new Set(filesIn(outboxes).map(({ message }) => message.id))
