import { expect, test, type Page } from '@playwright/test'

/** A photo of 4000 x 3000, red at its left end, as a phone held upright stores it: lying, with a note to turn it. */
async function photo(page: Page) {
  const text = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 })
    const context = canvas.getContext('2d')!
    for (let x = 0; x < 4000; x += 20)
      for (let y = 0; y < 3000; y += 20) {
        context.fillStyle = x < 2000 ? 'red' : `hsl(${(x * y) % 360} 60% 50%)`
        context.fillRect(x, y, 20, 20)
      }
    return canvas.toDataURL('image/jpeg', 0.9)
  })
  const jpeg = Buffer.from(text.split(',')[1]!, 'base64')
  const turn = Buffer.from('ffe1002245786966000049492a0008000000010012010300010000000600000000000000', 'hex')
  return Buffer.concat([jpeg.subarray(0, 2), turn, jpeg.subarray(2)])
}
async function choose(page: Page, button: string, buffer: Buffer) {
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: button }).click()
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
}

test('a photo arrives small and upright, also without a network, and can be kept over a restart', async ({
  context,
  page,
}) => {
  await page.goto('/#/dev/phone')
  await expect(page.getByRole('button', { name: '相册' })).toBeVisible()
  await context.setOffline(true)
  await choose(page, '相册', await photo(page))
  const image = page.getByAltText('选择的图片')
  await expect(image).toHaveJSProperty('naturalWidth', 1200)
  await expect(image).toHaveJSProperty('naturalHeight', 1600)
  const [top, bottom] = await image.evaluate((image: HTMLImageElement) => {
    const context = new OffscreenCanvas(1200, 1600).getContext('2d')!
    context.drawImage(image, 0, 0)
    return [300, 1300].map((y) => [...context.getImageData(600, y, 1, 1).data])
  })
  expect(top![0]).toBeGreaterThan(240)
  expect(top![1]).toBeLessThan(20)
  expect(bottom).not.toEqual(top)

  const kept = page.getByAltText('保留的图片')
  await page.getByRole('button', { name: '保留' }).click()
  await expect(kept).toBeVisible()
  await context.setOffline(false)
  await page.reload()
  await expect(kept).toHaveJSProperty('naturalWidth', 1200)
})

test('what the browser cannot read stays as it is, for the app to judge', async ({ page }) => {
  await page.goto('/#/dev/phone')
  await choose(page, '拍照', Buffer.from('hello'))
  await expect(page.getByText('photo.jpg 5')).toBeVisible()
})
