import { reactive } from 'vue'
import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import VeltoCountWheel from './velto-count-wheel.vue'

async function start(given: { num?: string | number; shouldLoading?: boolean }) {
  const { mount, clock, root, text, settled } = await startApp()
  const props = reactive<Record<string, unknown>>({ height: 10, ...given })
  await mount(VeltoCountWheel, { props })
  return {
    props,
    clock,
    text,
    settled,
    isLoading: () => !!root.querySelector('[aria-label="加载中"]'),
    /** The digits that the wheels stand at, and whether they roll there. */
    wheels: () =>
      [...root.querySelectorAll<HTMLElement>('.wheel:not(.comma)')].map((wheel) => {
        const digit = -parseFloat(wheel.style.transform.slice('translateY('.length)) / 100
        return `${digit}${wheel.classList.contains('rolls') ? ' rolls' : ''}`
      }),
  }
}

test('a new number rolls up from zero, the first one stands at once', async () => {
  const { props, clock, wheels, text } = await start({ num: '1,234' })
  await clock.pass(20)
  expect(text()).toBe('1,234')
  expect(wheels()).toEqual(['1', '2', '3', '4'])
  props.num = '25'
  await clock.pass(19)
  expect(wheels()).toEqual(['0 rolls', '0 rolls'])
  await clock.pass(1)
  expect(wheels()).toEqual(['2 rolls', '5 rolls'])
  props.num = -1
  await clock.pass(100)
  expect(text()).toBe('25')
})

test('a number that is waited for takes the place of the dots', async () => {
  const { props, settled, wheels, isLoading } = await start({ shouldLoading: true })
  expect(isLoading()).toBe(true)
  props.num = '3,000'
  await settled()
  expect(isLoading()).toBe(false)
  expect(wheels().map(parseFloat)).toEqual([3, 0, 0, 0])
})

test('the dots go 50 ms after the waiting has ended without a number', async () => {
  const { props, clock, isLoading } = await start({ shouldLoading: true })
  props.shouldLoading = false
  await clock.pass(49)
  expect(isLoading()).toBe(true)
  await clock.pass(1)
  expect(isLoading()).toBe(false)
})
