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
