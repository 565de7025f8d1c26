import { h } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import { latePart } from './latePart'

test('a part whose file cannot be fetched leaves its skeleton, then a way to ask for it, until it is there', async () => {
  const { clock, mount, tap, text } = await startApp()
  const load = vi.fn(() => Promise.reject<{ default: () => string }>(new Error('offline')))
  const Part = latePart(load, () => '骨架')
  await mount(() => h(Part))
  expect(text()).toBe('骨架')
  await clock.pass(2000)
  expect(text()).toContain('加载失败')
  await tap('重新加载')
  await tap('重新加载')
  await clock.pass(1000)
  expect(load).toHaveBeenCalledTimes(3 + 2 + 1) // the taps have not each begun a series of their own
  load.mockResolvedValue(Object.assign({ default: () => '匹配' }, { __esModule: true }))
  await tap('重新加载')
  expect([text(), load.mock.calls.length]).toEqual(['匹配', 7])
})
