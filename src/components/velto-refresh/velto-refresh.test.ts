import { expect, test } from 'vitest'
import { h, reactive } from 'vue'
import { startApp } from '../../../tests/harness.ts'
import { createDamping } from './damping'
import VeltoRefresh from './velto-refresh.vue'

test('a list follows the finger less and less, slow fingers too', () => {
  const pull = createDamping(400)
  pull.move(10)
  expect(pull.distance).toBe(9)
  pull.reset()
  for (let moves = 0; moves < 20; moves++) pull.move(1)
  expect(pull.distance).toBeGreaterThan(15)
  for (let moves = 0; moves < 500; moves++) pull.move(50)
  expect(pull.distance).toBeGreaterThan(300)
  expect(pull.distance).toBeLessThanOrEqual(0.94 * 400)
  const turned = pull.iconDistance
  pull.move(50)
  expect(pull.iconDistance).toBeGreaterThan(turned)
})

async function mountList(props: Record<string, unknown> = {}, guide = '') {
  const harness = await startApp()
  const events: unknown[] = []
  let finish = () => {}
  const state = reactive<Record<string, unknown>>({
    isHome: 'home',
    onRefreshEnd(done: () => void) {
      events.push('refresh')
      finish = done
    },
    onDisableScroll: (isPulled: boolean) => events.push(isPulled),
    ...props,
  })
  await harness.mount(() =>
    h('div', { id: state.isHome }, [
      h(VeltoRefresh, { ...state }, () => h('button', '求租')),
      guide && h('div', { id: 'guidebox-shadow-mask', style: { display: guide } }),
    ]),
  )
  const send = (type: string, clientY: number) =>
    harness.find('求租').dispatchEvent(new MouseEvent(type, { clientY, bubbles: true }))
  return {
    ...harness,
    events,
    state,
    finish: () => finish(),
    async pull(...moves: number[]) {
      let y = 100
      send('mousedown', y)
      for (const by of moves) send('mousemove', (y += by))
      send('mouseup', y)
      await harness.clock.pass(0)
    },
    shift: () => harness.root.querySelector<HTMLElement>('.refresh-box')!.style.transform,
  }
}

test('a pull of more than 30 px loads the list again, and the next one waits until it is there', async () => {
  const { pull, events, clock, finish, shift } = await mountList()
  await pull(34)
  await clock.pass(300)
  expect(events).toEqual([true, false])
  events.length = 0
  await pull(35)
  await clock.pass(199)
  expect(events).toEqual([true])
  await clock.pass(11)
  expect(events).toEqual([true, false, 'refresh'])
  expect(shift()).not.toBe('')
  await pull(80)
  await clock.pass(300)
  expect(events).toHaveLength(3)
  finish()
  await clock.pass(300)
  expect(shift()).toBe('')
  await pull(80)
  await clock.pass(300)
  expect(events.filter((event) => event === 'refresh')).toHaveLength(2)
})

test('a touch right after the release begins the pull anew', async () => {
  const { pull, events, clock } = await mountList()
  await pull(80)
  await clock.pass(100)
  await pull()
  await clock.pass(500)
  expect(events).toEqual([true, false])
})

test.each([
  ['switched off', { enable: false }, '', [80], []],
  ['under the guide', {}, 'block', [80], []],
  ['with a hidden guide', {}, 'none', [80], ['refresh']],
  ['of a house choice', { isHome: 'chooseHouse' }, '', [80], []],
  ['of the home feed, pulled and pushed back', {}, '', [80, -100], []],
  ['of matches, pulled and then held still', { isHome: 'match' }, '', [80, -5], ['refresh']],
])('a list %s', async (_, props, guide, moves, refreshes) => {
  const { pull, events, clock } = await mountList(props, guide)
  await pull(...moves)
  await clock.pass(500)
  expect(events.filter((event) => event === 'refresh')).toEqual(refreshes)
})
