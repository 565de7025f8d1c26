import { expect, test, type Page } from '@playwright/test'
import { pull } from '../touch.ts'

const open = async (page: Page, loaded = 15) => {
  await page.goto(`/#/dev/messages?loaded=${loaded}`)
  await expect(page.locator('#m5000')).toBeInViewport()
  await page.waitForFunction(() => document.elementFromPoint(195, 300)?.closest('article')) // the page takes touches
}
const top = (page: Page, id: string) => page.locator(`#${id}`).evaluate((row) => row.getBoundingClientRect().top)
const gap = (page: Page) =>
  page.evaluate(() => {
    const rows = [...document.querySelectorAll('article')].map((row) => row.getBoundingClientRect().bottom)
    return Math.round(innerHeight - Math.max(...rows))
  })

test('who reads at the bottom stays there, whatever arrives', async ({ page }) => {
  await open(page)
  for (let n = 5001; n <= 5010; n++) {
    await page.getByRole('button', { name: '收到' }).click()
    await expect(page.locator(`#m${n}`)).toBeInViewport()
    expect(await gap(page)).toBe(0)
  }
  await expect(page.locator('#m5010 img')).toHaveJSProperty('complete', true) // a late picture
  await page.setViewportSize({ width: 390, height: 400 }) // the keyboard
  await expect.poll(() => gap(page)).toBe(0)
})

test('who reads above keeps the place, whatever arrives', async ({ page }) => {
  await open(page, 5000)
  expect(await page.evaluate(() => document.querySelectorAll('*').length)).toBeLessThan(200)
  await page.getByRole('button', { name: '跳到 4000' }).click()
  await expect(page.locator('#m4000')).toBeInViewport()
  await expect(page.locator('#m4000 img')).toHaveAttribute('src')
  await page.waitForTimeout(200)
  const before = await top(page, 'm4003')
  await page.getByRole('button', { name: '收到' }).click()
  const tip = page.getByRole('button', { name: '1 条新消息' })
  await expect(tip).toBeVisible()
  expect(await top(page, 'm4003')).toBeCloseTo(before, 0)
  await tip.click()
  await expect(tip).toBeHidden()
  expect(await gap(page)).toBe(0)
})

test('a jump ends at its message, also when another one arrives meanwhile', async ({ page }) => {
  await open(page, 5000)
  const scroller = page.locator('.velto-message-list .scroller')
  const { y } = (await scroller.boundingBox())!
  await expect(async () => {
    await scroller.evaluate((area) => (area.scrollTop = 0))
    await page.evaluate(() => {
      const buttons = [...document.querySelectorAll('button')]
      for (const name of ['跳到 4000', '收到']) buttons.find(({ textContent }) => textContent === name)!.click()
    })
    await expect(page.locator('#m4000 img')).toHaveAttribute('src', /svg/, { timeout: 1000 }) // from now on its height is known
    expect(Math.round((await top(page, 'm4000')) - y)).toBe(60)
  }).toPass({ timeout: 15_000 })
})

test('a short conversation begins at the top, a longer one fills the view by itself', async ({ page }) => {
  await page.goto('/#/dev/messages?total=3')
  await expect(page.locator('#m3')).toBeVisible()
  expect(await top(page, 'm1')).toBeLessThan(100)
  expect(await gap(page)).toBeGreaterThan(100)
  await page.goto('/#/dev/messages?loaded=0')
  await page.reload()
  await expect(page.locator('#m5000')).toBeInViewport()
  expect(await gap(page)).toBe(0)
})

test('older pages come while a finger pulls, and the messages follow the finger', async ({ page }) => {
  await open(page)
  await page.evaluate(() => {
    const moves: number[] = Object.assign(window, { moves: [] }).moves
    let before = new Map<string, number>()
    requestAnimationFrame(function look() {
      const now = new Map(
        [...document.querySelectorAll('article')].map((row) => [row.id, row.getBoundingClientRect().top]),
      )
      const same = [...now].find(([id, y]) => before.has(id) && y > 60 && y < innerHeight)
      if (same) moves.push(same[1] - before.get(same[0])!)
      before = now
      requestAnimationFrame(look)
    })
  })
  for (let pulls = 0; pulls < 8; pulls++) await pull(page, 400)
  const moves = await page.evaluate(() => (window as unknown as { moves: number[] }).moves)
  const way = moves.reduce((sum, move) => sum + move, 0)
  expect(Math.min(...moves)).toBeGreaterThan(-1)
  expect(way).toBeGreaterThan(8 * (400 - 16)) // a pull begins to count after some px
  expect(way).toBeLessThan(8 * 400 + 1)
})

test('the place is kept under another page while messages arrive', async ({ page }) => {
  const visit = async () => {
    const found = await page.waitForFunction(() => document.elementFromPoint(195, 300)?.closest('article')?.id)
    const id = (await found.jsonValue())!
    const before = await top(page, id)
    await page.mouse.click(195, 300) // opens a page, and three messages come
    await expect(page.getByRole('heading', { name: id })).toBeVisible()
    await page.waitForTimeout(800)
    await page.goBack()
    await expect(page.getByRole('button', { name: '收到' })).toBeVisible()
    return { id, before }
  }
  await open(page, 500)
  await visit()
  await expect(page.locator('#m5003')).toBeInViewport()
  expect(await gap(page)).toBe(0)

  for (let pulls = 0; pulls < 3; pulls++) await pull(page, 400)
  await page.waitForTimeout(300)
  const { id, before } = await visit()
  await page.waitForTimeout(400)
  expect(Math.abs((await top(page, id)) - before)).toBeLessThan(2) // heights are broken numbers
  await pull(page, 100)
  expect(await top(page, id)).toBeGreaterThan(before + 50)
  await page.getByRole('button', { name: '最新' }).click()
  await expect(page.locator('#m5006')).toBeInViewport()
})
