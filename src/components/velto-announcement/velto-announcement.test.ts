import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import VeltoAnnouncement from './velto-announcement.vue'

test('a notice closes by its button or its glyph, not by a tap beside it', async () => {
  const { mount, settled, find, tap, text, clock } = await startApp()
  const sure = vi.fn()
  const notice = await mount<{ open(): void }>(VeltoAnnouncement, { props: { onSure: sure } })
  const isOpen = async () => {
    await clock.pass(300)
    return text().includes('须知')
  }
  notice.open()
  await settled()
  find('须知').parentElement!.click()
  expect(await isOpen()).toBe(true)
  await tap('关闭')
  expect(await isOpen()).toBe(false)
  expect(sure).not.toHaveBeenCalled()

  notice.open()
  await settled()
  await tap('我知道了')
  expect(await isOpen()).toBe(false)
  expect(sure).toHaveBeenCalledTimes(1)
})
