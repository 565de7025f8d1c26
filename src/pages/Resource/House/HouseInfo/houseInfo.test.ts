import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../../tests/harness.ts'
import '@/pages/Resource/House/HouseInfo.vue' // loading it is not part of a test's time

const RENTER = '13800000001'
const LANDLORD = '13800000002'

/** The page of a house of 王建国, opened from a conversation in the role `currentRole`, or from elsewhere. */
async function openHouse(currentRole?: number, as = RENTER) {
  const running = await startApp({ as })
  const { backend, open } = running
  const [house] = backend.world.housesOf(backend.world.personByPhone(LANDLORD)!)
  await open('HouseInfo', { id: house!.id, chatSessionId: 's1', currentRole })
  return { ...running, house: house! }
}

test('shows the house to a renter, and leads to the conversation', async () => {
  const { app, backend, text, tap, house } = await openHouse()
  expect(backend.requests('GetHouseDetailById')[0]!.path).toContain('identity=1&sessionId=s1')
  for (const words of [house.area!.poiname, '整套租金¥5,200/月', '王建国', '点此举报', '点一下可查看地图'])
    expect(text()).toContain(words)
  const push = vi.spyOn(app.$router, 'push').mockResolvedValue(true)
  await tap('继续与该用户沟通')
  expect(push).toHaveBeenCalledWith('Chat', { id: 's1', index: 1 })
})

test('a house that did not come can be asked for again', async () => {
  const { backend, open, tap, text, house } = await openHouse()
  backend.answer('GetHouseDetailById', { state: 1002, desc: '请稍后再试' })
  await open('HouseInfo', { id: house.id, chatSessionId: 's2' })
  await tap('重新加载')
  expect(text().match(/点此举报/g)).toHaveLength(2) // on the page below, too
})

test('abroad there is no map', async () => {
  const { backend, open, text } = await openHouse()
  const { id } = backend.world.houses.find(({ country }) => country === 20)!
  await open('HouseInfo', { id, chatSessionId: 's1' })
  expect(text()).toContain('£320/周')
  expect(document.querySelectorAll('.house-map')).toHaveLength(1) // of the page below
})

test.each([
  ['a colleague who reads along', 2, '13800000001'],
  ['the owner', 0, LANDLORD],
])('%s has nobody to report', async (_, currentRole, as) => {
  const { backend, text } = await openHouse(currentRole, as)
  expect(backend.requests('GetHouseDetailById')[0]!.path).toContain(`identity=${currentRole}`)
  expect(text()).toContain('免责声明')
  expect(text()).not.toContain('点此举报')
})

test('a report that loses its picture on a bad line is told of also on another page', async () => {
  const { app, backend, clock, phone, tap, text } = await openHouse()
  async function press(...labels: string[]) {
    for (const label of labels) {
      await tap(label)
      await clock.pass(500)
    }
  }
  backend.answer('GetReportRecord', { data: false })
  await press('点此举报', '请选择...', '完成')
  phone.answer('pictures', [new File(['x'], '1.png', { type: 'image/png' })])
  backend.answer('/Upload/3', { status: 500, delay: 14_000 })
  await press('上传相关截图', '从相册选择', '提交举报')
  await Promise.all([app.$router.replaceAll('Setting'), clock.pass(1000)])
  await clock.pass(14_000)
  expect(text()).toContain('上传失败')
  expect(backend.requests('CreateReport')).toHaveLength(0)
})
