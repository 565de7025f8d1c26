import { expect, test } from 'vitest'
import {
  categoryColumns,
  chooseCategory,
  chooseMinPeriod,
  leaseText,
  newHouseType,
  rentLines,
  takeTypedPeriod,
  turnCategory,
  typeGap,
} from './houseType'

const typeOf = (...category: number[]) => {
  const type = newHouseType()
  chooseCategory(type, category)
  return type
}

test('the bathrooms on offer follow the kind and the rooms', () => {
  const bathrooms = (wheels: number[]) => categoryColumns(wheels)[2]?.length
  expect(
    [
      [-1, -1, -1],
      [0, 2, 0],
      [0, 7, 0],
      [1, 2],
    ].map(bathrooms),
  ).toEqual([2, 5, 9, undefined])
  expect(turnCategory([0, 5, 2], 0, 1)).toEqual([1, 0])
  expect(turnCategory([1, 5], 0, 0)).toEqual([0, 0, 0])
  expect([turnCategory([0, 5, 6], 1, 1), turnCategory([0, 1, 2], 1, 5)]).toEqual([
    [0, 1, 0],
    [0, 5, 2],
  ])
})

test('a kind brings a lease of a year; another kind has other rents', () => {
  const type = typeOf(0, 1, 0)
  expect(type).toMatchObject({
    houseType: 'entire',
    room: 2,
    bathroom: 1,
    allowChum: false,
    minPeriod: { period: 360 },
  })
  Object.assign(type.rentChargeType, { rentCharge: 5200, rentType: 28, rentIndex: 3 })
  chooseCategory(type, [0, 2, 0])
  expect(rentLines(type, '¥')).toEqual(['每年¥5,200'])
  chooseCategory(type, [1, 2])
  expect(type).toMatchObject({ allowChum: true, rentChargeType: { rentCharge: '', rentType: 25, rentIndex: 0 } })
})

test.each([
  ['请选择房型', newHouseType(), {}],
  ['请填写租金', typeOf(0, 0, 0), {}],
  ['', typeOf(0, 0, 0), { rentCharge: 3000 }],
  ['请填写租金', { ...typeOf(0, 1, 0), allowChum: true }, { rentCharge: 3000 }],
  ['请填写租金', typeOf(1, 2), { rentCharge: 3000 }],
  ['', typeOf(1, 2), { eachRentCharge: 1800 }],
  ['', typeOf(2, 0), { rentCharge: 1800 }],
])('what is missing: %s', (gap, type, rents) => {
  expect(typeGap({ ...type, rentChargeType: { ...type.rentChargeType, ...rents } })).toBe(gap)
})

test('a lease is typed in days; an empty field leads back to the list', () => {
  const type = typeOf(2, 0)
  chooseMinPeriod(type, 13)
  expect(leaseText(type)).toBe('360天')
  type.minPeriod.tempMinPeriod = 1.5
  takeTypedPeriod(type)
  expect(typeGap(type)).toBe('请修改最短租期为整数')
  type.minPeriod.tempMinPeriod = ''
  takeTypedPeriod(type)
  expect([leaseText(type), typeGap(type)]).toEqual([undefined, '请选择最短租期'])
  chooseMinPeriod(type, 11)
  expect(type.minPeriod).toMatchObject({ period: 30, periodIsCustomize: false })
})
