import { expect, test } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import '@/pages/Resource/House/RentalStatus.vue' // loading it is not part of a test's time

async function openPage(as: string, isSet: boolean) {
  const world = await startApp({ as })
  const { clock, settled, tap, open, backend } = world
  await open('HouseRemoveList')
  await open('RentalStatus', { isSet })
  const press = async (...labels: string[]) => {
    for (const label of labels) {
      await tap(label)
      await clock.pass(500)
      await settled()
    }
  }
  const sent = () => backend.requests('SetLandlordIdentify').map(({ body }) => body as object)
  return { ...world, press, sent }
}

test('an identity is set with a name from the search, then it is locked, and houses can be entered', async () => {
  const { app, backend, clock, press, sent, text, fill, find, settled } = await openPage('13800000005', true)
  expect(() => find('确认设置')).toThrow()
  await press('地产中介', '确认设置')
  expect(text()).toContain('请至少新增一个地产')
  await press('我知道了', '点此选择／填写')
  await fill('点此输入地产名称', '南')
  await clock.pass(100)
  await fill('点此输入地产名称', '南山 ')
  await clock.pass(500)
  await settled()
  expect(
    backend.requests('SearchLandlordIdentityOptions').map(({ body }) => (body as { keyword: string }).keyword),
  ).toEqual(['', '南山'])
  await press('确认', '是的 ，确认无误', '确认设置', '确认设置')
  expect(sent()).toEqual([{ type: 3, names: ['南山'] }])
  expect(text()).toMatch(/地产中介\s*您所属的地产名称\s*南山/)
  expect(text()).toContain('7天后可修改')
  await press('修改设置')
  expect(text()).toContain('您距离上次设置身份未满７天喔！')
  await press('我知道了', '前往录入房源', '简易录入')
  expect(app.$router.stack.map(({ name }) => name)).toEqual(['HouseRemoveList', 'EasyLease'])
})

test('the last of several choices outlives "重新加载", and is the one that is sent', async () => {
  const { backend, press, sent } = await openPage('13800000005', true)
  await press('个人房东', '转租')
  backend.answer('SetLandlordIdentify', { status: 0 })
  await press('确认设置', '确认设置', '重新加载', '确认设置')
  expect(sent()).toEqual([1, 2].map(() => ({ type: 4, names: [] })))
})

test('an identity that is not locked is changed in the popup, and locked at once', async () => {
  const { press, text, sent } = await openPage('13800000002', false)
  expect(text()).toContain('当前可修改')
  await press('修改设置', '转租', '确认无误 ，立即设置')
  expect(sent()).toEqual([{ type: 4, names: [] }])
  expect(text().match(/设置成功！/g)).toHaveLength(1)
  expect(text()).toMatch(/您的出租身份为....\s*转租/)
  expect(text()).toContain('7天后可修改')
})

test('the members of a team only look', async () => {
  const { text, find } = await openPage('13800000004', false)
  expect(text()).toMatch(/安居找房\s*不可修改/)
  expect(() => find('修改设置')).toThrow()
})
