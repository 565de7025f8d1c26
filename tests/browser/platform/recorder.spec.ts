import { expect, test, type Page } from '@playwright/test'

declare global {
  interface Window {
    microphone: MediaStream
  }
}

test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    const devices = navigator.mediaDevices
    const ask = devices.getUserMedia.bind(devices)
    devices.getUserMedia = async (what) => (window.microphone = await ask(what))
  }),
)
const microphone = (page: Page) => page.evaluate(() => window.microphone.getTracks().map((track) => track.readyState))

// The browser's fake microphone beeps every half second.

const file = (page: Page) =>
  page.getByRole('link', { name: '下载' }).evaluate(async (link: HTMLAnchorElement) => {
    const bytes = await (await fetch(link.href)).arrayBuffer()
    const head = [...new Uint8Array(bytes.slice(0, 4))]
    const sound = await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(bytes)
    const samples = sound.getChannelData(0)
    const beeps: number[] = []
    for (let i = 0, quiet = 0; i < samples.length; i++) {
      if (Math.abs(samples[i]!) < 0.1) quiet++
      else {
        if (quiet > 3200) beeps.push(i / 16_000)
        quiet = 0
      }
    }
    return { head, duration: sound.duration, channels: sound.numberOfChannels, beeps }
  })

test('records an mp3 file up to the limit, without a gap while the page is busy', async ({ page, context }) => {
  await context.grantPermissions(['microphone'])
  await page.goto('/#/dev/recorder?limit=3')
  await page.getByRole('button', { name: '录音' }).click()
  await expect(page.getByText('1秒')).toBeVisible()
  await page.evaluate(() => {
    for (const end = performance.now() + 900; performance.now() < end;);
  })
  await expect(page.getByText('3秒')).toBeVisible()
  await expect(page.getByRole('button', { name: '播放', exact: true })).toBeVisible()
  expect(await microphone(page)).toEqual(['ended'])
  const { head, duration, channels, beeps } = await file(page)
  expect(head.slice(0, 3)).toEqual([0xff, 0xf3, 0x88]) // MPEG-2 layer 3, 64 kbit/s, 16 kHz
  expect(channels).toBe(2)
  expect(Math.abs(duration - 3)).toBeLessThan(0.3)
  expect(beeps.length).toBeGreaterThan(3)
  for (const [i, at] of beeps.slice(1).entries()) expect(at - beeps[i]!).toBeCloseTo(0.5, 1)
})

test('ends early when told, and plays from any place to the end', async ({ page, context }) => {
  await context.grantPermissions(['microphone'])
  await page.goto('/#/dev/recorder')
  await page.getByRole('button', { name: '录音' }).click()
  await expect(page.getByText('2秒')).toBeVisible()
  await page.getByRole('button', { name: '停止' }).click()
  await page.getByRole('button', { name: '从第 2 秒播放' }).click()
  await expect(page.getByText(/^[2-9]\.\d \/ [2-9]\.\d$/)).toBeVisible()
  await expect(page.getByRole('alert')).toHaveText('播完')
  await page.getByRole('button', { name: '播放失败' }).click()
  await expect(page.getByRole('alert')).toHaveText('录音播放失败')
})

test('what was said is kept when the phone takes the microphone away', async ({ page, context }) => {
  await context.grantPermissions(['microphone'])
  await page.goto('/#/dev/recorder')
  await page.getByRole('button', { name: '录音' }).click()
  await expect(page.getByText('1秒')).toBeVisible()
  await page.evaluate(() => window.microphone.getTracks()[0]!.stop())
  await expect(page.getByRole('link', { name: '下载' })).toBeVisible()
  expect((await file(page)).duration).toBeGreaterThan(0.9)
  await page.waitForTimeout(1100)
  await expect(page.getByText('1秒')).toBeVisible()
})

test('a refused microphone is told by name', async ({ page }) => {
  await page.goto('/#/dev/recorder')
  await page.getByRole('button', { name: '录音' }).click()
  await expect(page.getByRole('alert')).toHaveText('NotAllowedError')
})
