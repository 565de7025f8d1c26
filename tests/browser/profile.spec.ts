import { expect, test, type Page } from '@playwright/test'
import { sent, startAsLandlord } from './backend.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name }).last()

test('the sides change all tabs; the button above the shade closes what it has opened', async ({ baseURL, page }) => {
  await startAsLandlord(page, baseURL)
  await page.goto('/')
  await button(page, '我的').click()
  await button(page, '切换角色').click()
  const sides = page.getByRole('dialog', { name: '切换角色' })
  await expect(sides.getByRole('button', { name: '我是出租人' })).toHaveAttribute('aria-current', 'true')
  await button(page, '切换角色').click()
  await expect(sides).toHaveCount(0)

  await button(page, '切换角色').click()
  await sides.getByRole('button', { name: '我是租客' }).click()
  await expect(button(page, '求租管理')).toBeVisible()
  await expect(page.getByText('我的维币')).toBeHidden()
  await expect(button(page, '我的求租')).toBeVisible()
  await expect
    .poll(async () => (await sent(page, 'SetDisplayLayoutType')).at(-1)?.body)
    .toEqual({ displayLayoutType: 2 })
})

test('the automatic reply takes a WeChat id with a phone number once that is proved', async ({ baseURL, page }) => {
  await startAsLandlord(page, baseURL)
  await page.goto('/')
  await button(page, '我的').click()
  await button(page, '对话设置').click()
  await button(page, '自动回复设置').click()
  await page.getByRole('radio', { name: '微信' }).click()
  await page.getByPlaceholder('请输入您的微信ID').fill('wx13900000000')
  await button(page, '启用自动回复').click()
  await expect(page.getByText('请先通过验证再进行设置')).toBeVisible()
  await button(page, '获取验证码').click()
  await expect(page.getByRole('textbox', { name: '验证码' })).toBeFocused()
  await page.keyboard.type('123456')
  const disable = button(page, '停用自动回复')
  await expect(disable).toBeFocused()
  await expect(disable).toHaveCSS('outline-style', 'none') // whoever taps sees no ring
})
