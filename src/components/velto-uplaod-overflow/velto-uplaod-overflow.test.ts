import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import VeltoUplaodOverflow from './velto-uplaod-overflow.vue'

test.each([
  { pictures: ['a.jpg'], again: [[{ files: ['a.jpg'], name: 'chat' }]], closes: 1 },
  { pictures: [], again: [], closes: 0 },
])('hands back $pictures', async ({ pictures, again, closes }) => {
  const { app, mount, settled, tap, text, clock } = await startApp()
  const heard = { overflow: vi.fn(), reUpload: vi.fn(), close: vi.fn() }
  const listeners = { onOverflow: heard.overflow, onReUpload: heard.reUpload, onClose: heard.close }
  await mount(VeltoUplaodOverflow, { props: { name: 'chat', isUpload: false, pictures, ...listeners } })
  app.events.emit('UPLOAD_OVERFLOW')
  await settled()
  expect(heard.overflow).toHaveBeenCalledWith('chat')
  expect(text()).toBe('温馨提示一次最多只可以发送９张图片哦!超出上限将导致部份图片无法发送我知道了')
  await tap('我知道了')
  await clock.pass(300)
  expect(heard.reUpload.mock.calls).toEqual(again)
  expect(heard.close).toHaveBeenCalledTimes(closes)
  expect(text()).toBe('')
})
