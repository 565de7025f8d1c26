import { expect, test, type Page } from '@playwright/test'
import { control, sent, startAs } from '../backend.ts'

/** Holds the button until so much has been recorded. */
async function speak(page: Page, until: string) {
  const { x, y, width, height } = (await page.getByRole('button', { name: '按住说话' }).boundingBox())!
  await page.mouse.move(x + width / 2, y + height / 2)
  await page.mouse.down()
  await expect(page.getByText(until)).toBeVisible()
  await page.mouse.up()
}

test.beforeEach(async ({ page, baseURL }) => {
  await startAs(page, '13800000001', baseURL)
  await page.goto('/#/dev/voice')
  await page.waitForFunction(() => localStorage.getItem('currentFingerId'))
  await page.waitForTimeout(300) // the page has slid in
})

test('a held button records a note, which plays again from the server', async ({ context, page }) => {
  await context.grantPermissions(['microphone'])
  await speak(page, '正在录音 2秒')
  await page.getByRole('button', { name: '播放' }).click()
  await expect(page.getByRole('alert')).toHaveText('播完')
  const uploads = await sent(page, '/upload/voice/4/')
  expect(uploads.map(({ path }) => path)).toEqual([expect.stringMatching(/\?duration=2$/)])
})

test('a refused microphone and a used-up quota are told before anything is recorded', async ({ context, page }) => {
  await speak(page, '401')
  await context.grantPermissions(['microphone'])
  await control(page, 'answer', { path: 'GetMyUploadCounts', data: 0 })
  await speak(page, '414')
})
