import { expect, test } from 'vitest'
import { moveRange, tipShares, type Range } from './range'

const month = { min: 0, max: 10000, step: 100 }

test.each<[what: string, held: Range, asked: { low?: number; high?: number }, moved: Range | undefined]>([
  ['snaps to the nearest step', [1000, 9000], { low: 4949 }, [4900, 9000]],
  ['snaps upwards from halfway', [1000, 9000], { low: 4950, high: 5050 }, [5000, 5100]],
  ['tells nothing when no step was crossed', [1000, 9000], { low: 1049 }, undefined],
  ['never gives a lowest rent of 0', [1000, 9000], { low: -300 }, [1, 9000]],
  ['ends at the top', [1000, 9000], { high: 12000 }, [1000, 10000]],
  ['stops the high end above the low one', [3000, 9000], { high: 500 }, [3000, 3100]],
  ['stops the low end below the high one', [1000, 3000], { low: 9000 }, [2900, 3000]],
  ['keeps to whole steps above a low end of 1', [1, 9000], { high: 0 }, [1, 100]],
])('a budget %s', (_, held, asked, moved) => {
  expect(moveRange(held, asked, month)).toEqual(moved)
})

test('a step as wide as the scale is refused', () => {
  expect(() => moveRange([0, 100], { low: 10 }, { min: 0, max: 100, step: 100 })).toThrow(
    new RangeError('Invalid slider step or slider range'),
  )
})

test.each<[Range, shares: Range]>([
  [
    [800, 9200],
    [20, 90],
  ],
  [
    [9500, 10000],
    [80, 90],
  ],
  [
    [100, 500],
    [20, 20],
  ],
  [
    [900, 9100],
    [50, 50],
  ],
])('the tips of %j turn inwards near the ends', (range, shares) => {
  expect(tipShares(range, month)).toEqual(shares)
})
