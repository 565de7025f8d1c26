import { expect, test } from 'vitest'
import type { ServerCall } from '../src/common/api/hub.ts'
import type { RentType } from '../src/common/api/records/house.ts'
import { act } from './acts.ts'
import { misfits } from './matching.ts'
import { matchesOf } from './matches.ts'
import { payOrder } from './orders.ts'
import { createHouse } from './sample/houses.ts'
import { createWorld } from './world.ts'

const WEEK = 26
const MONTH = 25

test.each<[rent: number, per: RentType, fits: boolean]>([
  [350, WEEK, true],
  [360, WEEK, false],
  [1400, MONTH, true],
  [16_800, 28, true],
  [46, 27, true],
  [60, 29, false],
])('a rent of £%i for the period %i is compared with £1,400 a month', (rentCharge, rentType, fits) => {
  const world = createWorld(() => 0)
  const wanted = world.requests.find(({ city, houseType }) => city === '伦敦市' && houseType === 'single')!
  const house = { ...createHouse('', ['伦敦市', 0, 0, rentCharge, []], 0), rentType }
  const severalRooms = { ...house, rentCharge: 0, eachRentCharge: rentCharge, eachRentType: rentType }
  for (const offer of [house, severalRooms])
    expect(misfits(offer, { ...wanted, budget: 1400, rentType: MONTH })).toHaveLength(fits ? 0 : 1)
})

test('a renter hears of every landlord whose new house suits him, also before he has looked for any', () => {
  const heard: [string, ServerCall][] = []
  const world = createWorld((id, call) => heard.push([world.personById(id)!.nickName, call]))
  const [renter, landlord] = ['李小雨', '郭雪梅'].map((name) => world.people.find(({ nickName }) => nickName === name)!)
  const { id: tenancyId } = world.requests.find(({ ownerId, state }) => ownerId === renter!.id && state === 1)!
  const enter = (rentCharge: number) => {
    heard.length = 0
    const house = createHouse(landlord!.id, ['深圳市', 0, 0, rentCharge, []], 0)
    act(world, '郭雪梅', 'call', { endpoint: 'AddHouseInfo', data: { ...house, filePaths: [] } })
    return heard.filter(([name]) => name === '李小雨').map(([, call]) => call)
  }
  expect(enter(9000)).toEqual([])
  expect(enter(2000)).toEqual([{ target: 'RefreshLandlords', arguments: [{ tenancyId, pageIndex: 3 }] }])
  expect(enter(2100)).toEqual([])
  // He is matched from now on, however long the renter has waited.
  for (const request of world.requests) request.addTime = '2026-01-01 00:00:00'
  expect(matchesOf(world, landlord!).map(({ renter }) => renter.nickName)).toContain('李小雨')
})

test('Emma Clarke has renters in London', () => {
  const world = createWorld(() => 0)
  const emma = world.personByPhone('07123456789')!
  expect(matchesOf(world, emma).map(({ renter }) => renter.nickName)).toEqual(['Oliver Bennett', 'Priya Shah'])
})

test('expanded matching brings renters for any house, wherever it is and however its rent is paid', () => {
  const world = createWorld(() => 0)
  const landlord = world.people.find(({ nickName }) => nickName === '林国栋')!
  const house = createHouse(landlord.id, ['伦敦市', 0, 2, 1400, []], 900)
  world.houses.push({ ...house, englandCity: '曼彻斯特', rentType: MONTH, userGroup: 'male' })
  const order = act(world, '林国栋', 'call', { endpoint: 'CreatePromptlyOrder' }) as { code: string }
  payOrder(world, order.code)
  expect(matchesOf(world, landlord)).toHaveLength(5)
})
