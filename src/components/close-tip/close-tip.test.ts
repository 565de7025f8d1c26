import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import CloseTip from './close-tip.vue'

test('a confirmed sheet stays until its host closes it, a cancelled one does not', async () => {
  const { mount, settled, tap, text, clock } = await startApp()
  const heard = { confirm: vi.fn(), cancel: vi.fn(), maskClose: vi.fn() }
  const listeners = { onConfirm: heard.confirm, onCancel: heard.cancel, onMaskClose: heard.maskClose }
  const sheet = await mount<{ open(): void }>(CloseTip, { props: { tip: '确定要移除吗？', ...listeners } })
  const isOpen = async () => {
    await clock.pass(400)
    return text().includes('确定要移除吗？')
  }
  sheet.open()
  await settled()
  await tap('确认关闭')
  expect(await isOpen()).toBe(true)
  heard.confirm.mock.lastCall![0]()
  expect(await isOpen()).toBe(false)

  sheet.open()
  await settled()
  await tap('取消')
  expect(heard.cancel).toHaveBeenCalledTimes(1)
  expect(await isOpen()).toBe(false)
})
