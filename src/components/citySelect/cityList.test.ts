import { expect, test } from 'vitest'
import { loadCityTables } from '@/utils/cities'
import { exportMultiSelectorRange } from '@/utils/cities/regions'
import { findLocated, groupByLetter, normalCoord, searchCities } from './cityList'

const { cityData, nationalRegion } = await loadCityTables()
const names = (cities: { cityName: string }[] | undefined) => cities?.map(({ cityName }) => cityName).join(' ')

test.each([
  ['bj', '北京市 毕节市 宝鸡市'],
  ['  BeiJing ', '北京市'],
  ['台北', '台湾'],
  ['深', '深圳市 石家庄市 衡水市 香港特别行政区'],
  ['英国', ''],
  ['(*+.', ''],
  ['北京1', undefined],
  [' ', undefined],
])('the search for "%s" finds %s', (text, expected) => {
  expect(names(searchCities(cityData, text))).toBe(expected)
})

test('a province brings its cities, behind those of that name', () => {
  const found = names(searchCities(cityData, '广'))!
  expect(found).toMatch(/^广州市 广元市 广安市 深圳市 清远市/)
})

test('groups follow the alphabet and keep cities of one first character together', () => {
  const groups = groupByLetter(cityData.cities, true)
  expect(groups.map(({ letter }) => letter).join('')).toBe('ABCDEFGHJKLMNPQRSTWXYZ')
  expect(names(groups.at(-1)!.cities)).toContain('张家界市 张掖市 张家口市')
  expect(names(groupByLetter(cityData.otherAreas, false).flatMap(({ cities }) => cities))).toBe(
    '澳门特别行政区 台湾 香港特别行政区 英国',
  )
})

test('the place that the user is in becomes a record, also by its district', () => {
  expect(findLocated(cityData, ' 伦敦市 ')?.cityName).toBe('英国')
  expect(findLocated(cityData, '深圳市')?.cityName).toBe('深圳市')
  expect(findLocated(cityData, '定位中')).toBeUndefined()
})

test('points are written latitude first', () => {
  expect(normalCoord('121.500000,24.600000')).toBe('24.6,121.5')
  expect(normalCoord(undefined)).toBeUndefined()
})

test('the regions of some cities come as two columns, in the order of the table', () => {
  expect(exportMultiSelectorRange(nationalRegion, ['新竹市', '台北', '嘉义市', '新竹市'])).toEqual([
    ['新竹市', '嘉义市'],
    [
      ['东区', '北区', '香山区'],
      ['东区', '西区'],
    ],
  ])
})
