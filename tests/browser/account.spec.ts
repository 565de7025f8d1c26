import { expect, test, type Page } from '@playwright/test'
import { control, startAs } from './backend.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const MEMBER = '13800000003'

async function openInfo(page: Page, phone: string, baseURL?: string, search = '') {
  await startAs(page, phone, baseURL)
  await page.goto(`/${search}#/pages/Member/Info`)
  await expect(page.getByText('用户编号')).toBeVisible()
}
/** A photo as large as those of today's phones, red in its right half, comes from the album. */
const fillAlbum = (page: Page) =>
  page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 })
    const context = canvas.getContext('2d')!
    for (const [colour, from] of [
      ['#00f', 0],
      ['#f00', 2000],
    ] as const) {
      context.fillStyle = colour
      context.fillRect(from, 0, 2000, 3000)
    }
    const photo = await new Promise<Blob>((resolve) => canvas.toBlob((blob) => resolve(blob!), 'image/jpeg'))
    const { phone } = window as unknown as { phone: { answer(name: 'pictures', files: File[]): void } }
    phone.answer('pictures', [new File([photo], 'IMG_0001.JPG', { type: 'image/jpeg' })])
  })
/** The colour in the middle of the portrait that the server has. */
const colourOf = (page: Page, path: string) =>
  page.evaluate(async (src) => {
    const image = Object.assign(new Image(), { src })
    await image.decode()
    const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height })
    const context = canvas.getContext('2d')!
    context.drawImage(image, 0, 0)
    const [red, , blue] = context.getImageData(image.width / 2, image.height / 2, 1, 1).data
    return { width: image.width, height: image.height, isRed: red! > 200 && blue! < 50 }
  }, path)

for (const platform of ['android', 'ios'])
  test(`a portrait is cut out of a large photo with the finger, on ${platform}`, async ({ baseURL, page }) => {
    await openInfo(page, MEMBER, baseURL, `?platform=${platform}`)
    await fillAlbum(page)
    await page.getByRole('button', { name: '头像' }).click()
    await button(page, '从相册选择图片').click()
    const box = page.getByRole('img', { name: '截取范围' })
    await expect(box).toBeVisible()
    // white on the black page: the styles of a page hold over the shared ones
    await expect(button(page, '重新选择图片')).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)')
    const drag = async (from: 'corner' | 'middle', x: number, y: number) => {
      const { x: left, y: top, width, height } = (await box.boundingBox())!
      const start = from === 'corner' ? [left + 3, top + 3] : [left + width / 2, top + height / 2]
      await page.mouse.move(start[0]!, start[1]!)
      await page.mouse.down()
      await page.mouse.move(start[0]! + x, start[1]! + y, { steps: 4 })
      await page.mouse.up()
    }
    await box.hover({ trial: true }) // the page has slid in
    await drag('corner', 100, 100)
    await drag('middle', 300, 0)
    const { x, width, height } = (await box.boundingBox())!
    expect(Math.round(x + width)).toBe(page.viewportSize()!.width)
    expect(Math.abs(width - height)).toBeLessThan(2)
    await button(page, '确定').click()

    const portrait = page.getByRole('button', { name: '头像' }).locator('img')
    await expect(portrait).toHaveAttribute('src', /\/uploads\/[\w-]+\.png$/)
    const side = Math.round(0.8 * page.viewportSize()!.width)
    expect(await colourOf(page, (await portrait.getAttribute('src'))!)).toEqual({
      width: side,
      height: side,
      isRed: true,
    })
  })

test('a nickname is changed in place, with the keyboard up all the time', async ({ baseURL, page }) => {
  await openInfo(page, MEMBER, baseURL)
  await button(page, '修改昵称').click()
  const field = page.getByRole('textbox', { name: '昵称' })
  await expect(field).toHaveValue('陈静')
  await button(page, '清空').click()
  await expect(field).toBeFocused()
  await page.keyboard.type('安居找房的陈静和她的同事们')
  await expect(field).toHaveValue('安居找房的陈静和她的同事')
  await expect(page.getByText('昵称不能超过12个字喔')).toBeVisible()
  await button(page, '保存').click()
  await button(page, '取消').click()
  await expect(field).toBeFocused()
  await page.getByText('用户编号').click()
  await expect(page.getByText('陈静', { exact: true })).toBeVisible()
})

test('the phone is changed with a code for the old one and one for the new', async ({ baseURL, page }) => {
  await openInfo(page, MEMBER, baseURL)
  await page.getByRole('button', { name: '点击可换绑' }).click()
  await button(page, '确定').click()
  await button(page, '获取验证码').click()
  await expect(page.getByRole('dialog').getByRole('textbox', { name: '验证码' })).toBeFocused()
  await page.keyboard.type('123456')
  await expect(page.getByRole('heading', { name: '修改手机' })).toBeVisible()
  await page.getByRole('textbox', { name: '手机号' }).fill('13912345678')
  await button(page, '获取验证码').click()
  await expect(page.getByRole('button', { name: '秒后可重发' })).toBeVisible()
  await page.getByRole('textbox', { name: '验证码' }).fill('123456')
  await button(page, '确认修改').click()
  await expect(page.getByText('修改手机成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '13912345678' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('button', { name: '13912345678' })).toBeVisible()
})

test('WeChat is bound by the address that it opens once the user has agreed, and unbound', async ({
  baseURL,
  page,
}) => {
  await startAs(page, '13800000005', baseURL)
  await page.goto('/#/pages/Member/Info?code=wechat-code&bindwechat=1')
  await button(page, '确认绑定').click()
  await page.getByRole('button', { name: '点此可解绑' }).click()
  await control(page, 'answer', { path: 'SetUserUnBindWeChat', delay: 300 })
  await button(page, '确认解绑').dblclick()
  await expect(page.getByText('解绑成功')).toBeVisible()
  await expect(page.getByRole('button', { name: '暂未绑定微信' })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(button(page, '我的')).toHaveAttribute('aria-current', 'page')
})
