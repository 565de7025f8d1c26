import { expect, test, type Page } from '@playwright/test'
import { pull } from '../touch.ts'

const scroller = (page: Page) => page.locator('.list .scroller').first()
const toEnd = async (page: Page) => {
  await scroller(page).evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await page.waitForTimeout(80)
}
/** The card at the middle of the view and where exactly it is. */
const seen = (page: Page) =>
  page.evaluate(() => {
    const card = document.elementFromPoint(innerWidth / 2, innerHeight / 2)!.closest('article')!
    return { id: card.id, top: Math.round(card.getBoundingClientRect().top) }
  })

test('pages follow one another to the end; a failed one is tried again by a tap', async ({ page }) => {
  await page.goto('/#/dev/feed')
  await expect(page.locator('#推荐0')).toBeVisible()
  const retry = page.getByText('加载失败，点击重试').first()
  while (!(await retry.isVisible())) await toEnd(page)
  await expect(page.locator('#推荐99')).toBeVisible()
  await retry.click()
  while (!(await page.getByText('没有更多了').first().isVisible())) await toEnd(page)
  await toEnd(page)
  await expect(page.locator('#推荐1999')).toBeInViewport()
  expect(await page.evaluate(() => document.querySelectorAll('*').length)).toBeLessThan(500)
})

test('the place is kept under another page and behind another tab', async ({ page }) => {
  await page.goto('/#/dev/feed')
  await expect(page.locator('#推荐0')).toBeVisible()
  await toEnd(page)
  await pull(page, -400)
  await page.waitForTimeout(300)
  const place = await seen(page)
  expect(place.id).not.toBe('推荐3')

  await page.getByRole('button', { name: '附近' }).click()
  await expect(page.locator('#附近0')).toBeVisible()
  await page.getByRole('button', { name: '推荐' }).click()
  expect(await seen(page)).toEqual(place)

  await page.mouse.click(195, 332)
  await expect(page.getByRole('heading', { name: place.id })).toBeVisible()
  await page.waitForTimeout(400)
  await page.goBack()
  await expect(page.locator(`#${place.id}`)).toBeVisible()
  await page.waitForTimeout(400)
  expect(await seen(page)).toEqual(place)
})

test('a list that is refreshed while it is hidden begins at the top', async ({ page }) => {
  await page.goto('/#/dev/feed')
  await expect(page.locator('#推荐0')).toBeVisible()
  await toEnd(page)
  await toEnd(page)
  await page.getByRole('button', { name: '附近' }).click()
  await expect(page.locator('#附近0')).toBeVisible()
  await page.getByRole('button', { name: '刷新' }).click()
  await expect(page.getByRole('status')).toHaveText('4')
  await page.getByRole('button', { name: '推荐' }).click()
  await expect(page.locator('#推荐0')).toBeInViewport()
})

test('a pull at the top brings the first page anew', async ({ page }) => {
  await page.goto('/#/dev/feed')
  await expect(page.getByRole('status')).toHaveText('1')
  await page.waitForFunction(() => document.elementFromPoint(190, 150)?.closest('.list')) // the page has slid in
  await pull(page, 200)
  await expect(page.getByRole('status')).toHaveText('2')
  await expect(page.locator('#推荐0')).toBeInViewport()
  await toEnd(page)
  await pull(page, 200) // not at the top
  await expect(page.getByRole('status')).toHaveText('2')
})
