import { expect, test } from 'vitest'
import type { AppContext } from '@/context'
import { createSharedUtils } from './shared'

const utils = createSharedUtils({ windowWidth: 375, $maxWidth: 440 } as AppContext)

test.each([
  [utils.up2rpx(100), 200],
  [utils.up2rpx(200, true), 100],
  [createSharedUtils({ windowWidth: 1200, $maxWidth: 440 } as AppContext).up2rpx(440), 750],
  [utils.formatSeconds(0), '00:00:00'],
  [utils.formatSeconds(3661), '01:01:01'],
  [utils.formatSeconds(360_000), '100:00:00'],
  [utils.formatMintues(3600), '00:00'],
  [utils.numFormat(999), '999'],
  [utils.numFormat(-1234), '-1,234'],
  [utils.numFormat('1234567.6'), '1,234,568'],
  [utils.numFormat(-2.5), '-3'],
  [utils.numFormat(-0.2), '0'],
  [utils.numFormat(''), '0'],
  [utils.functionToDBC(2023), '２０２３'],
  [utils.cityPinyinToName('大理白族自治州'), '大理州'],
  [utils.cityPinyinToName('北京市'), '北京市'],
  [utils.list.indexOf('OK'), 88],
])('%j is %j', (result, expected) => expect(result).toBe(expected))

test.each([
  [0, '零'],
  [10, '一十'],
  [11, '一十一'],
  [105, '一百零五'],
  [1000, '一千'],
  [1010, '一千零一十'],
  [10_001, '一万零一'],
  [20_005, '二万零五'],
  [100_000, '一十万'],
  [100_000_001, '一亿零一'],
  [105_000_000, '一亿零五百万'],
  [-3, ''],
])('%d in Chinese is %s', (number, text) => expect(utils.numberToChinese(number)).toBe(text))

test('a deep copy shares nothing and keeps every kind', () => {
  const original = { rows: [{ name: 'a' }], at: new Date(5), pattern: /a/gi, none: null, twice: (n: number) => n * 2 }
  const copy = utils.deepClone(original)
  expect(copy).toEqual({ ...original, twice: expect.any(Function) })
  expect(copy.twice(4)).toBe(8)
  copy.rows[0]!.name = 'b'
  copy.at.setTime(9)
  expect(original.rows[0]!.name).toBe('a')
  expect(original.at.getTime()).toBe(5)
})
