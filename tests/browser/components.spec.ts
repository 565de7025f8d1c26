import { expect, test, type Page } from '@playwright/test'
import { middleOf, pull, quickTaps } from './touch.ts'

/** Opens the sheet of a component, made long enough to scroll, over a button that fills it. */
async function openSheet(page: Page, name: string) {
  await page.goto(`/#/dev/components?sheet=${name}`)
  const sheet = page.locator('.cards')
  await expect(sheet.getByRole('button').first()).toBeVisible()
  await sheet.evaluate((cards) => {
    const below = document.createElement('button')
    below.textContent = '0'
    below.className = 'below'
    below.style.height = '3000px'
    below.onclick = () => (below.textContent = String(Number(below.textContent) + 1))
    cards.append(below)
  })
  await page.waitForTimeout(400) // the page has slid in
}

for (const [sheet, button] of [
  ['sys-tip', '很长的内容'],
  ['velto-picker', '看房时间'],
] as const)
  test(`the page behind an open ${sheet} stays where it is`, async ({ page }) => {
    await openSheet(page, sheet)
    await page.getByRole('button', { name: button }).tap()
    await page.waitForTimeout(400)
    for (const by of [-300, -300, 300]) await pull(page, by)
    await page.mouse.move(190, 550)
    await page.mouse.wheel(0, 600)
    expect(await page.locator('.scroller').evaluate((area) => area.scrollTop)).toBe(0)
    for (let round = 0; round < 6; round++) {
      await page.keyboard.press('Tab')
      await expect(page.locator('.scroller')).not.toBeFocused() // from there the keys would move the page
    }
  })

test('the second of two quick taps on a button of a dialog does not reach the page', async ({ page }) => {
  await openSheet(page, 'velto-announcement')
  const below = page.locator('.below')
  await page.getByRole('button', { name: '租房须知' }).tap()
  await page.waitForTimeout(500) // the dialog has come, and taps count again
  const place = await middleOf(page.getByRole('button', { name: '我知道了' }))
  await quickTaps(page, [place, place], 250) // between them the dialog fades away
  await page.waitForTimeout(400)
  await expect(below).toHaveText('0')
  await page.touchscreen.tap(place.x, place.y)
  await expect(below).toHaveText('1')
})

test('a picker can be used in the sheet that it stands in, and the sheet stays', async ({ page }) => {
  await openSheet(page, 'velto-bindphone')
  await page.locator('.cards').getByRole('button').first().tap()
  const area = page.getByRole('dialog').getByRole('button', { name: '+86' })
  await area.tap()
  await page.getByRole('option', { name: '44' }).tap()
  await page.waitForTimeout(400) // the wheel has turned, and quick taps count again
  await page.getByRole('button', { name: '完成' }).tap()
  await expect(page.getByRole('dialog').getByRole('button', { name: '+44' })).toBeVisible()
})
