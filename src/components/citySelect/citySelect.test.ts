import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { CityChoice } from '@/events'
import { getTempLocation, setTempLocation } from '@/utils/tempLocation'

const HOME = { from: '/pages/main/Index' }
const FORM = { from: '/pages/Resource/Tenancy/AddRenting', isShow: true, isRent: true }

/** The page of cities, for a user who was in this city lately. */
async function startPicker(city: string, query: object = HOME) {
  const running = await startApp()
  const { app, open } = running
  const choices: CityChoice[] = []
  app.events.on('location', (choice) => choices.push(choice))
  if (city) setTempLocation(app.$simpleCache, city)
  await open('About')
  await open('Setting')
  await open('Cityselect', query)
  return { ...running, choices }
}

test.each([
  ['广州市', HOME, { showMultiSelector: false, cityDistrict: expect.arrayContaining(['天河区']) as string[] }],
  ['台湾', HOME, { showMultiSelector: true, cityDistrict: [expect.arrayContaining(['高雄市']), expect.any(Array)] }],
  ['台湾', FORM, { showMultiSelector: false, cityDistrict: expect.arrayContaining(['高雄市']) as string[] }],
])('%s is told to %j once, whatever is tapped next, and the page closes', async (name, query, choice) => {
  const { app, choices, clock, find } = await startPicker('深圳市', query)
  find(name).click()
  await clock.pass(60)
  find('上海市').click()
  await clock.pass(500)
  expect(choices).toEqual([expect.objectContaining({ cityName: name, from: query.from, ...choice })])
  expect(app.$router.stack.map(({ name }) => name)).toEqual(['About', 'Setting'])
})

test('a city that is chosen after a reload comes to the form that wants it', async () => {
  const { app, clock, open, settled, tap, text } = await startApp({ as: '13800000001' })
  await open('About')
  const before = [{ name: 'Index' }, { name: 'AddRenting' }, { name: 'Cityselect', query: FORM }]
  await app.$router.pages.restore(before.map((page, id) => ({ id, query: {}, ...page })))
  await settled()
  await tap('广州市')
  await clock.pass(500)
  await settled()
  expect(app.$router.route.name).toBe('AddRenting')
  await tap('没有明确位置')
  expect(text()).not.toContain('点此选择城市')
})

const MOVED_ABROAD = '已自动为您切换至港澳台及其他列表'
const MOVED_HOME = '已自动为您切换至中国内地列表'
test.each([
  { from: HOME, start: '深圳市', list: '中国内地', says: '' },
  { from: HOME, start: '台湾', list: '港澳台及其他', says: MOVED_ABROAD },
  { from: FORM, start: '台湾', list: '中国内地', says: '' },
])('in $start the list of $list is open for $from.from', async ({ from, start, list, says }) => {
  const { find, text } = await startPicker(start, from)
  expect(find(list).getAttribute('aria-selected')).toBe('true')
  expect(text().includes(says || '已自动为您切换')).toBe(!!says)
})

test('the place is looked up once it is unknown, or when the user asks, and the list follows it', async () => {
  const { app, backend, clock, tap, text } = await startPicker('')
  const locate = (nation: string, city: string, areaCode: number) =>
    backend.answer('GetUserCity', {
      data: JSON.stringify({
        result: { ad_info: { nation, province: '', city }, location: { lat: 1, lng: 2 } },
        areaCode,
      }),
    })
  locate('英国', '利兹', 44)
  expect(text()).toContain('定位中...')
  await clock.pass(1000)
  expect(text()).toContain(MOVED_ABROAD)
  expect(getTempLocation(app.$simpleCache)).toBe('利兹')
  locate('中国', '广州市', 86)
  await tap('重新定位')
  await clock.pass(4000)
  expect(text()).toContain('广州市')
  expect(text()).toContain(MOVED_HOME)
})

test('a place that was not found is shown, and looked up again the next time', async () => {
  const { app, backend, clock, text } = await startPicker('')
  backend.answer('GetUserCity', { status: 0 })
  await clock.pass(1000)
  expect(text()).toContain('当前定位北京市')
  expect(getTempLocation(app.$simpleCache)).toBe('')
})

test('a text that the keyboard is still composing is searched already, and its hits begin at the top', async () => {
  const { find, fill, root, text } = await startPicker('深圳市')
  const list = root.querySelector('.list')!
  list.scrollTop = 900
  find('请输入城市').dispatchEvent(new Event('compositionstart'))
  await fill('请输入城市', 'bj')
  expect(text()).toMatch(/北京市\s*毕节市\s*宝鸡市$/)
  expect(list.scrollTop).toBe(0)
})

test('each tapped letter is shown large for 300 ms, also right after another one', async () => {
  const { root, tap, clock } = await startPicker('深圳市')
  const bubble = () => root.querySelector('.bubble')?.textContent
  await tap('B')
  await clock.pass(200)
  await tap('C')
  await clock.pass(299)
  expect(bubble()).toBe('C')
  await clock.pass(1)
  expect(bubble()).toBeUndefined()
})
