import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import SlidingCards from './sliding-cards.vue'

test('a tap beside the cards closes them at once, but not while they open', async () => {
  const { mount, clock, root } = await startApp()
  const states: boolean[] = []
  const onChange = ({ show }: { show: boolean }) => states.push(show)
  const cards = await mount<{ open(): void }>(SlidingCards, { props: { label: '切换角色', onChange } })
  cards.open()
  await clock.pass(499)
  const tapBeside = () => root.querySelector<HTMLElement>('.popup')!.click()
  tapBeside()
  await clock.pass(1)
  expect(states).toEqual([true])
  tapBeside()
  expect(states).toEqual([true, false])
})
