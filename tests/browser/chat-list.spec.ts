import { expect, test, type Page } from '@playwright/test'
import { act, startAs, startAsLandlord, store } from './backend.ts'
import { tap } from './touch.ts'

test.describe.configure({ timeout: 90_000 }) // worlds with many conversations

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' })
const rows = (page: Page) => page.locator('.session-row')
const row = (page: Page, name: string) => rows(page).filter({ has: page.getByText(name, { exact: true }) })
const badge = (page: Page) => page.getByRole('navigation').getByRole('button', { name: '对话消息' }).locator('.badge')
const scroller = (page: Page) => page.locator('.session-list .scroller')
const input = (page: Page) => page.getByRole('textbox', { name: '消息' })

/** The list as somebody sees it who knows where the other sides are. */
async function openList(page: Page) {
  await store(page, { isShowChangeRole: true })
  await page.goto('/')
  await page.getByRole('navigation').getByRole('button', { name: '对话消息' }).tap()
}
/** The row in the middle of the screen, and where it stands. */
const middle = (page: Page) =>
  scroller(page).evaluate((area) => {
    const shown = [...area.querySelectorAll<HTMLElement>('.session-row')]
    const one = shown.find((each) => each.getBoundingClientRect().top > 300)!
    return { name: one.querySelector('strong')!.innerText, top: Math.round(one.getBoundingClientRect().top) }
  })

/** Whose row the upper edge cuts. */
const atEdge = (page: Page) =>
  scroller(page).evaluate((area) => {
    const shown = [...area.querySelectorAll<HTMLElement>('.session-row')]
    const { top } = area.getBoundingClientRect()
    return shown.findLast((each) => each.getBoundingClientRect().top < top)!.querySelector('strong')!.innerText
  })

test('among 300 conversations the place is kept, whatever moves up, and what is read no longer counts', async ({
  page,
  baseURL,
}) => {
  await startAsLandlord(page, baseURL)
  await act(page, '王建国', 'addTalks', { count: 300 })
  await openList(page)
  await expect(rows(page).first()).toContainText('系统助手')
  await expect(badge(page)).toHaveText('302')
  await expect
    .poll(() =>
      scroller(page).evaluate((area) => {
        area.scrollTop = 5000
        return Math.round(area.scrollTop)
      }),
    )
    .toBe(5000)
  const read = await middle(page)

  await act(page, '彭宇', 'write', { with: '王建国', content: '还在吗' })
  await expect(badge(page)).toHaveText('303')
  expect(await middle(page)).toEqual(read)
  await expect(scroller(page).locator('[style*="pointer-events: none"]')).toHaveCount(0) // it has stopped sliding

  await tap(row(page, read.name), input(page))
  await expect(row(page, read.name)).toBeHidden()
  await expect(page.locator('.velto-notice')).toBeHidden({ timeout: 10_000 }) // it lies over the arrow
  await tap(button(page, /^返回/), row(page, read.name))
  await expect(badge(page)).toHaveText('302')
  await expect(row(page, read.name).locator('.badge')).toHaveCount(0)
  expect(await middle(page)).toEqual(read)
  await act(page, await atEdge(page), 'write', { with: '王建国', content: '还在吗' })
  await expect(badge(page)).toHaveText('303')
  expect(await middle(page)).toEqual(read)

  await button(page, '回到顶部').tap()
  await expect(rows(page).nth(1)).toContainText('还在吗')
})

test('what could not be sent stands in its row, marked', async ({ page, baseURL, context }) => {
  await startAsLandlord(page, baseURL)
  await openList(page)
  await tap(row(page, '彭宇'), input(page))
  await context.setOffline(true)
  await input(page).fill('周六见')
  await button(page, '发送').tap()
  await expect(row(page, '彭宇')).toBeHidden()
  await tap(button(page, /^返回/), row(page, '彭宇'))
  await expect(row(page, '彭宇')).toContainText('周六见')
  await expect(row(page, '彭宇').getByLabel('发送失败')).toBeVisible()
})

test('a boss turns between the team’s conversations, his own, and those of colleagues', async ({ page, baseURL }) => {
  await startAsLandlord(page, baseURL, '13800000003')
  await act(page, '陈静', 'addTalks', { count: 12 })
  await act(page, '陈静', 'addTalks', { count: 2, isPersonal: true })
  await act(page, '罗敏', 'addTalks', { count: 2 })
  await openList(page)
  await tap(button(page, /查看个人对话/), button(page, /查看团队对话.*共 12 个对话/))
  await expect(rows(page)).toHaveCount(1 + 2)

  await tap(button(page, '切换角色'), button(page, /我的同事/))
  await tap(button(page, /我的同事/), button(page, '只查看指定同事的对话'))
  await expect(rows(page)).toHaveCount(1 + 3)
  const zhou = page.getByRole('dialog').getByText('周明')
  await tap(button(page, '只查看指定同事的对话'), zhou)
  await tap(zhou, page.locator('.picked'))
  await tap(button(page, '前往查看'), button(page, '查看全部同事的对话'))
  await expect(rows(page)).toHaveCount(1 + 1)
  await button(page, '查看全部同事的对话').click()
  await expect(rows(page)).toHaveCount(1 + 3)
})

test('whoever has no conversation is led on', async ({ page, baseURL }) => {
  await startAs(page, '13800000005', baseURL)
  await openList(page)
  await expect(page.getByText('您目前没有任何对话')).toBeVisible()
  await page.getByRole('button', { name: '我要租房' }).last().tap()
  await expect(page).toHaveURL(/AddRenting/)
})
