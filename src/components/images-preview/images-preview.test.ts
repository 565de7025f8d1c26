import { h, reactive } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import ImagesPreview from './images-preview.vue'
import { getAdaptedImageSize } from './pictures'

const urls = Array.from({ length: 20 }, (_, index) => `https://velto.example/${index}.jpg`)

async function start() {
  const { mount, clock, settled } = await startApp()
  const onInput = vi.fn()
  await mount(ImagesPreview, { props: { value: true, urls, current: 10, onInput } })
  const viewer = document.querySelector('.images-preview')!
  const point = (type: string, x: number, y: number) =>
    viewer.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX: x, clientY: y, bubbles: true }))
  return {
    clock,
    onInput,
    async touch({ ms = 50, x = 0, y = 0 } = {}) {
      point('pointerdown', 100, 100)
      await clock.pass(ms)
      point('pointermove', 100 + x, 100 + y)
      point('pointerup', 100 + x, 100 + y)
      await settled()
    },
    loaded: () => [...viewer.querySelectorAll('img')].map(({ src }) => parseInt(src.split('/').at(-1)!)),
  }
}
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => from + index)

test('only the pictures near the current one are fetched, and those stay', async () => {
  const { touch, loaded } = await start()
  expect(loaded()).toEqual(range(5, 15))
  for (let step = 0; step < 5; step++) await touch({ x: -60 })
  expect(loaded()).toEqual(range(5, 19))
})

test('a picture of an earlier row that comes late changes nothing', async () => {
  const { mount, settled } = await startApp()
  const props = reactive({ value: true, urls: urls.slice(0, 3) })
  await mount(() => h(ImagesPreview, props))
  const late = document.querySelectorAll('.images-preview img')
  props.urls = urls.slice(9, 11)
  await settled()
  for (const picture of late) picture.dispatchEvent(new Event('load'))
  await settled()
  expect(document.querySelectorAll('.eight-dots')).toHaveLength(2) // both are still on their way
})

test('a short tap closes, but not the one that has opened', async () => {
  const { clock, touch, onInput } = await start()
  await touch()
  await clock.pass(400)
  await touch({ ms: 300 })
  await touch({ y: 30 })
  expect(onInput.mock.calls).toEqual([[true]])
  await touch({ ms: 299, x: 29 })
  expect(onInput.mock.calls).toEqual([[true], [false]])
})

test.each([
  [2000, 1000, 400, 200],
  [1000, 4000, 200, 800],
  [300, 2000, 300, 2000],
])('a picture of %i × %i is shown as %i × %i', (width, height, ...shown) => {
  expect(Object.values(getAdaptedImageSize({ width, height }, { width: 400, height: 800 }))).toEqual(shown)
})
