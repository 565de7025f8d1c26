import { expect, test, type Page } from '@playwright/test'
import type { SimulatedPhone } from '../../src/platform/phone/index.ts'
import { act, sent, startAs, store, tokenOf } from './backend.ts'

declare const phone: SimulatedPhone

const [RENTER, LANDLORD, BOSS, COLLEAGUE] = ['13800000001', '13800000002', '13800000003', '13800000004'] as const
test.use({ permissions: ['microphone'], viewport: { width: 360, height: 640 } })

const boxOf = (page: Page) => page.getByRole('textbox', { name: '消息' })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/** Right after the keyboard has come or gone the app takes no tap. */
const calm = (page: Page) => page.waitForTimeout(450)
const bottomOf = (page: Page) =>
  boxOf(page).evaluate((box) => Math.round(innerHeight - box.getBoundingClientRect().bottom))
const rise = (page: Page, height: number) => page.evaluate((px) => phone.keyboard.rise(px), height)

async function openTalk(page: Page, as: string, platform = 'android') {
  await startAs(page, as, test.info().project.use.baseURL)
  const { sessionId } = await act(page, RENTER, 'write', { with: as, content: '房子还在吗？' })
  await page.goto(`/?platform=${platform}#/pages/Chatroom/Chat?id=${sessionId}&index=0`)
  await expect(page.getByText('添加／编辑常用语')).toBeVisible() // for the first message
  await calm(page)
  await button(page, '常用语').tap()
  await expect.poll(() => bottomOf(page)).toBeLessThan(50)
  await calm(page)
  return sessionId
}

test('the text box stays on the keyboard, and one panel takes the place of the other', async ({ page, context }) => {
  await openTalk(page, LANDLORD)
  const resting = await bottomOf(page)
  await boxOf(page).tap()
  await rise(page, 290)
  await expect.poll(() => bottomOf(page)).toBe(resting + 290)
  await calm(page)

  const client = await context.newCDPSession(page)
  await page.keyboard.insertText('明天')
  await client.send('Input.imeSetComposition', { text: '见面', selectionStart: 2, selectionEnd: 2 })
  await button(page, '发送').tap()
  await expect(page.getByText('明天见面')).toBeVisible()
  await expect(boxOf(page)).toHaveText('')
  await expect(boxOf(page)).toBeFocused()

  await calm(page) // the buttons have moved: a quick tap would be the second on "发送"
  await button(page, '表情').tap()
  expect(await bottomOf(page)).toBe(resting + 290) // until the keyboard has gone
  await rise(page, 0)
  await expect.poll(() => bottomOf(page)).toBe(resting + 210)
  await calm(page)
  await button(page, '更多').tap()
  await expect.poll(() => bottomOf(page)).toBe(resting + 175)
  await button(page, '发送常用语').tap()
  await page.getByText('您好，看到您在找房').tap()
  await expect(page.getByText('您好，看到您在找房')).toHaveCount(2)
})

test('what is tapped among the messages needs one tap, whatever is open below', async ({ page }) => {
  await openTalk(page, LANDLORD)
  const portrait = page.locator('.message').getByRole('button', { name: '查看对方资料' })
  const openKeyboard = () =>
    boxOf(page)
      .tap()
      .then(() => rise(page, 260))
  for (const open of [openKeyboard, () => button(page, '表情').tap()]) {
    await open()
    await calm(page)
    await portrait.first().tap()
    await expect(page.getByText('租客的求租需求')).toBeVisible()
    await rise(page, 0)
    await page.evaluate(() => phone.back())
    await calm(page)
  }
})

test('on an iPhone the keyboard sends, but no blanks', async ({ page }) => {
  await openTalk(page, LANDLORD, 'ios')
  await boxOf(page).tap()
  await page.keyboard.insertText('  ')
  await page.keyboard.press('Enter')
  await expect(page.getByText('不能发送空白消息')).toBeVisible()
  await expect(boxOf(page)).not.toBeFocused()
  await calm(page)
  await boxOf(page).tap()
  await page.keyboard.insertText('周六见')
  await expect(button(page, '发送')).toHaveCount(0)
  await page.keyboard.press('Enter')
  await expect(page.getByText('周六见')).toBeVisible()
})

test('a voice note is recorded for as long as the button is held, and arrives', async ({ page, context }) => {
  await page.route(/assets\/(recorder|mp3Encoder)-[\w-]+\.js$/, (route) => route.abort()) // have failed before, as in Firefox
  await openTalk(page, LANDLORD)
  await button(page, '语音').tap()
  const { x, y } = (await button(page, '按住说话').boundingBox())!
  const client = await context.newCDPSession(page)
  const touchPoints = [{ x: x + 50, y: y + 20 }]
  await client.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await expect(page.getByText('往上拉取消发送')).toBeVisible()
  await page.waitForTimeout(1500) // it has to be a second long
  await page.route('**/*.js', (route) => route.abort()) // while one speaks, the network may go
  await client.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect.poll(() => sent(page, '/upload/voice/8/')).toHaveLength(1)
})

test('a colleague goes on with a conversation that was handed to him', async ({ page, browser, context }) => {
  const sessionId = await openTalk(page, BOSS)
  await page.getByText('李小雨').first().tap()
  await button(page, '转让对话').tap()
  await expect(page.getByRole('button', { name: /周明/ })).toBeVisible()
  await calm(page)
  await page.getByRole('button', { name: /周明/ }).tap()
  await button(page, '确认转让').tap()
  await expect(page.getByText('转让给同事【周明】')).toBeVisible()

  const theirs = await browser.newContext({ storageState: { cookies: await context.cookies(), origins: [] } })
  const colleague = await theirs.newPage()
  await store(colleague, { token: tokenOf(COLLEAGUE) })
  await colleague.goto(`/#/pages/Chatroom/Chat?id=${sessionId}&index=0`)
  await expect(colleague.getByText('房子还在吗？')).toBeVisible({ timeout: 20_000 })
  await boxOf(colleague).click()
  await colleague.keyboard.insertText('您好，我是周明')
  await button(colleague, '发送').click()
  await expect(colleague.getByText('您好，我是周明')).toBeVisible()
  await theirs.close()
})
