import { expect, test, type Page } from '@playwright/test'
import { enterOwnWorld, LANDLORD, sent, startAs, store, tokenOf } from './backend.ts'

test.describe.configure({ timeout: 90_000 }) // long roads
const RENTER = '13800000001'
const button = (page: Page, name: string) => page.getByRole('button', { name })

/** From the main page, by the plus. */
async function openForm(page: Page) {
  await page.goto('/')
  await button(page, '发布').click()
  await button(page, '我要租房').last().click()
  await button(page, '我知道了').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}
/** A flat for a couple near 嘉林花园, up to the last step. */
async function fillIn(page: Page) {
  await button(page, '打开地图选点').click()
  await button(page, '嘉林花园').first().click()
  await button(page, '确认').click()
  await button(page, '不用了').click()
  await expect(button(page, '进入地图选择更多位置')).toBeVisible()

  await page.getByRole('radio', { name: '整套' }).click()
  await button(page, '完成').click()
  await expect(page.getByText('1 室 1 卫')).toBeVisible()
  await button(page, '下一步').click()
  await page.getByPlaceholder('点此输入预算金额').fill('5321')
  await button(page, '下一步').click()
  await expect(page.getByText('默认【即日起租】')).toBeVisible()
  await button(page, '下一步').click()
  await page.getByRole('radio', { name: '情侣' }).click()
  await button(page, '下一步').click()
}
async function recordNote(page: Page) {
  const microphone = button(page, '按住开始录音')
  await microphone.scrollIntoViewIfNeeded()
  const { x, y, width, height } = (await microphone.boundingBox())!
  await page.mouse.move(x + width / 2, y + height / 2)
  await page.mouse.down()
  await expect(page.getByText(/松开结束\.\.\. [2-9]″/)).toBeVisible({ timeout: 15_000 })
  await page.mouse.up()
}

test('a request is filled in by taps, published, and stands in the feed of a landlord', async ({
  browser,
  context,
  page,
  baseURL,
}) => {
  await context.grantPermissions(['microphone'])
  await startAs(page, RENTER, baseURL)
  await openForm(page)

  await fillIn(page)
  await recordNote(page)
  await expect(button(page, '播放录音')).toBeVisible()

  await button(page, '开始匹配').click()
  await button(page, '跳过').click()
  await expect(page.getByText('发布成功')).toBeVisible()
  await expect(page).toHaveURL(/RentingInfo/, { timeout: 15_000 })
  expect(await sent(page, 'AddTenancyRecord')).toHaveLength(1)

  const other = await browser.newContext({ storageState: { cookies: await context.cookies(), origins: [] } })
  const landlord = await other.newPage()
  await store(landlord, { token: tokenOf(LANDLORD) })
  await landlord.goto(baseURL!)
  const card = landlord.locator('#home article').first()
  await expect(card).toContainText('李小雨')
  await expect(card).toContainText('5,321')
  await expect(card).toContainText('嘉林花园')
  await expect(card.getByRole('button', { name: '播放录音' })).toBeVisible()
  await other.close()
})

test('a newcomer signs up by publishing, sets a password afterwards, and is shown how to share', async ({
  baseURL,
  page,
}) => {
  await enterOwnWorld(page, baseURL)
  await openForm(page)
  await fillIn(page)
  await button(page, '开始匹配').click()
  const sheet = page.getByRole('dialog', { name: '验证手机' })
  await sheet.getByRole('textbox', { name: '手机号' }).fill('13912345678')
  await sheet.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('textbox', { name: '验证码' })).toBeFocused()
  await page.keyboard.type('123456')
  await button(page, '跳过').click()
  await button(page, '好的 ，我知道了').click()
  await page.route('**/SetPwd*', (route) => setTimeout(() => void route.continue(), 500)) // the guide is there before
  await button(page, '返回').click()

  await page.getByPlaceholder('请输入6~18个字符').fill('velto123')
  await page.getByPlaceholder('请再次输入密码').fill('velto123')
  await button(page, '确定设置').click()
  await expect(page.getByText('点此分享出去')).toBeVisible()
})

test('a draft outlives the app: the United Kingdom, its city and the wishes are there again', async ({
  page,
  baseURL,
}) => {
  await startAs(page, RENTER, baseURL)
  await openForm(page)
  await button(page, '切换').click()
  await button(page, '切换').last().click()
  await button(page, '点此选择城市').click()
  await button(page, '完成').click()
  await page.getByPlaceholder('请点此输入您对位置的要求').fill('near the river')
  await page.goBack()
  await button(page, '好的').click()
  await expect(page).toHaveURL(/Index/)

  await openForm(page)
  await expect(page.getByLabel('详细位置要求')).toHaveValue('near the river')
  await expect(button(page, '阿伯丁市')).toBeVisible()
})
