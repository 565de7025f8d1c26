import { expect, test } from 'vitest'
import { firstBox, fitPicture, moveBox, partOf, resizeBox, type Corner } from './cropBox'

const area = { width: 375, height: 504 }

test.each([
  ['wide', 3000, 2000, { left: 0, top: 127, width: 375, height: 250 }, { cutL: 63, cutR: 63, cutT: 0, cutB: 0 }],
  ['high', 2000, 3000, { left: 20, top: 0, width: 336, height: 504 }, { cutL: 0, cutR: 0, cutT: 84, cutB: 84 }],
  ['nearly square', 1000, 1020, { left: 0, top: 65, width: 375, height: 375 }, { cutL: 0, cutR: 0, cutT: 0, cutB: 0 }],
])('a %s picture keeps its shape, with the box in its middle', (_, width, height, shown, box) => {
  expect(fitPicture({ width, height }, area)).toEqual(shown)
  expect(firstBox(shown)).toEqual(box)
})

const shown = { width: 375, height: 250 }
const first = firstBox(shown)
const sides = (box: typeof first) => [
  shown.width - box.cutL - box.cutR,
  shown.height - box.cutT - box.cutB,
  Math.min(...Object.values(box)),
]

test('the box moves as far as the picture reaches, and keeps its size', () => {
  expect(moveBox(first, 500, 30)).toEqual({ cutL: 126, cutR: 0, cutT: 0, cutB: 0 })
  expect(moveBox(first, -20, 0)).toEqual({ cutL: 43, cutR: 83, cutT: 0, cutB: 0 })
})

test.each<[Corner, right: number, down: number]>([
  ['leftTop', 5, 5],
  ['rightTop', -5, 5],
  ['leftBottom', 5, -5],
  ['rightBottom', -5, -5],
])('%s follows the finger, from 20 px further in', (corner, right, down) => {
  const smaller = resizeBox(first, corner, right, down, shown, 75)
  expect(sides(smaller)).toEqual([249 - 25, 250 - 25, 0])
  const [smallest, largest] = [60, -60].map((times) =>
    resizeBox(smaller, corner, right * times, down * times, shown, 75),
  )
  expect(sides(smallest!)).toEqual([75, 76, 0])
  expect(sides(largest!)).toEqual([249, 250, 0])
})

test('what is cut out lies inside the lines of the box', () => {
  const { left, top, width, height } = partOf(first, shown)
  expect([left * 375, top * 250, width * 375, height * 250].map(Math.round)).toEqual([65, 2, 245, 246])
})
