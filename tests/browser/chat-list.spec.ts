import { expect, test, type Page } from '@playwright/test'
import { act, enterOwnWorld, startAs, startAsLandlord } from './backend.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name })
const rows = (page: Page) => page.locator('.session-row')
const row = (page: Page, name: string) => rows(page).filter({ has: page.getByText(name, { exact: true }) })
const tabBadge = (page: Page) => page.getByRole('navigation').getByRole('button', { name: '对话消息' }).locator('.badge')
const scroller = (page: Page) => page.locator('.session-list .scroller')

/** The list as somebody sees it who knows where the other sides are. */
async function openList(page: Page) {
  await page.addInitScript(() => (localStorage.isShowChangeRole = 'true'))
  await page.goto('/')
  await button(page, '对话消息').tap()
}
/** The row in the middle of the screen, and where it stands. */
const middle = (page: Page) =>
  scroller(page).evaluate((area) => {
    const shown = [...area.querySelectorAll<HTMLElement>('.session-row')]
    const one = shown.find((each) => each.getBoundingClientRect().top > 300)!
    return { name: one.querySelector('strong')!.innerText, top: Math.round(one.getBoundingClientRect().top) }
  })

test('with 300 conversations the place is kept, whatever moves up, and what is read is no longer counted', async ({
  page,
  baseURL,
}) => {
  await startAsLandlord(page, baseURL)
  await act(page, '王建国', 'addTalks', { count: 300 })
  await openList(page)
  await expect(rows(page).first()).toContainText('系统助手')
  await expect(tabBadge(page)).toHaveText('302')
  await expect(async () => {
    await scroller(page).evaluate((area) => (area.scrollTop = area.scrollHeight))
    await expect(page.getByText('没有更多对话了')).toBeInViewport({ timeout: 100 })
  }).toPass({ intervals: [50], timeout: 30_000 })
  await scroller(page).evaluate((area) => (area.scrollTop -= 5000))
  const read = await middle(page)

  await act(page, '彭宇', 'write', { with: '王建国', content: '还在吗' })
  await expect(tabBadge(page)).toHaveText('303')
  expect(await middle(page)).toEqual(read)

  await row(page, read.name).tap()
  await expect(page).toHaveURL(/Chat\?/)
  await button(page, /^返回/).tap()
  await expect(tabBadge(page)).toHaveText('302')
  await expect(row(page, read.name).locator('.badge')).toHaveCount(0)
  expect(await middle(page)).toEqual(read)

  await button(page, '回到顶部').tap()
  await expect(rows(page).nth(1)).toContainText('还在吗')
})

test('what could not be sent stands in its row, marked', async ({ page, baseURL, context }) => {
  await startAsLandlord(page, baseURL)
  await openList(page)
  await row(page, '彭宇').tap()
  await expect(page.getByRole('textbox', { name: '消息' })).toBeVisible()
  await context.setOffline(true)
  await page.getByRole('textbox', { name: '消息' }).fill('周六见')
  await button(page, '发送').tap()
  await button(page, /^返回/).tap()
  await expect(row(page, '彭宇')).toContainText('周六见')
  await expect(row(page, '彭宇').getByLabel('发送失败')).toBeVisible()
})

test('a boss turns between the team’s conversations, his own, and those of colleagues', async ({ page, baseURL }) => {
  await startAsLandlord(page, baseURL, '13800000003')
  await act(page, '陈静', 'addTalks', { count: 12 })
  await act(page, '陈静', 'addTalks', { count: 2, isPersonal: true })
  await act(page, '罗敏', 'addTalks', { count: 2 })
  await openList(page)
  await button(page, /查看个人对话/).tap()
  await expect(button(page, /查看团队对话/)).toContainText('共 12 个对话')
  await expect(rows(page)).toHaveCount(1 + 2)

  await button(page, '切换角色').tap()
  await button(page, /我的同事/).tap()
  await expect(rows(page)).toHaveCount(1 + 3)
  await button(page, '只查看指定同事的对话').tap()
  await page.getByRole('dialog').getByText('周明').tap()
  await button(page, '前往查看').tap()
  await expect(rows(page)).toHaveCount(1 + 1)
  await button(page, '查看全部同事的对话').tap()
  await expect(rows(page)).toHaveCount(1 + 3)
})

test('whoever has no conversation is led on', async ({ page, baseURL }) => {
  await startAs(page, '13800000005', baseURL)
  await openList(page)
  await expect(page.getByText('您目前没有任何对话')).toBeVisible()
  await button(page, '我要租房').last().tap()
  await expect(page).toHaveURL(/AddRenting/)

  await enterOwnWorld(page, baseURL)
  await page.evaluate(() => localStorage.clear())
})
