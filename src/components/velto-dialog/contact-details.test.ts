import { defineComponent, h, provide } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { ChatMessage } from '@/chat/message'
import ContactDetails from './contact-details.vue'
import { MESSAGE_HOST, type MessageHost } from './host'

const message: ChatMessage = {
  id: '1',
  type: 6,
  content: '微信：xiaoyu_26',
  status: 1,
  version: 1,
  isOwnerSend: false,
  timeVisible: false,
  addDate: '2026-01-02 03:04:05',
}

test('a hold that the browser refuses copies when the finger is lifted, and only then is it told', async () => {
  const { mount, root, phone, clock } = await startApp({ as: '13800000002' })
  const copyResult = vi.fn()
  await mount(
    defineComponent(() => {
      provide(MESSAGE_HOST, { copyResult } as Partial<MessageHost> as MessageHost)
      return () => h(ContactDetails, { message })
    }),
  )
  vi.spyOn(phone.clipboard, 'write').mockRejectedValueOnce(new Error('NotAllowedError'))
  const details = root.querySelector('.details')!
  details.dispatchEvent(new PointerEvent('pointerdown'))
  await clock.pass(400)
  expect(copyResult).not.toHaveBeenCalled()
  details.dispatchEvent(new PointerEvent('pointerup'))
  await clock.pass(1)
  expect([await phone.clipboard.read(), copyResult.mock.calls.length]).toEqual(['xiaoyu_26', 1])
})
