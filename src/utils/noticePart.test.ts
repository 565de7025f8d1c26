import { h } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../tests/harness.ts'
import { noticePart } from './noticePart'

test('a notice whose file could not be fetched shows as soon as it can', async () => {
  const { clock, mount, text } = await startApp()
  const load = vi.fn(() => Promise.reject<{ default: () => string }>(new Error('offline')))
  const Notice = noticePart(load)
  await mount(() => h(Notice))
  await clock.pass(5000)
  expect(text()).toBe('')
  load.mockResolvedValue(Object.assign({ default: () => '新消息' }, { __esModule: true }))
  await clock.pass(1000)
  expect(text()).toBe('新消息')
})
