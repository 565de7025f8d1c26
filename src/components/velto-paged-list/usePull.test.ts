import { effectScope } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { usePull } from './usePull'

/** A list that is touched at its top, on a row that may be gone before the finger is. */
function touchList() {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  let fail = () => {}
  const answer = new Promise<boolean>((resolve) => (fail = () => resolve(false)))
  const reload = vi.fn(() => answer)
  const list = { scrollTop: 0 }
  const { state, start, move } = scope.run(() => usePull(() => list.scrollTop, reload))!
  const row = document.createElement('p')
  const touch = (y: number) => {
    const preventDefault = vi.fn()
    const event = { target: row, touches: [{ clientX: 0, clientY: y }], cancelable: true, preventDefault }
    return { event: event as unknown as TouchEvent, isScroll: () => !preventDefault.mock.calls.length }
  }
  return {
    list,
    state,
    reload,
    async fail() {
      fail()
      await answer
    },
    down: () => start(touch(100).event),
    /** Answers whether the browser scrolls the list. */
    move(y: number) {
      const { event, isScroll } = touch(y)
      move(event)
      return isScroll()
    },
    lift: () => row.dispatchEvent(new Event('touchend')),
  }
}

test('a pull that is pushed back becomes a scroll, and a new pull at the top', () => {
  const { list, state, reload, down, move, lift } = touchList()
  down()
  expect([move(120), move(160)]).toEqual([false, false])
  expect(state.distance).toBe(40)
  expect(move(110)).toBe(true)
  expect(state).toEqual({ status: 'resting', distance: 0, held: false })
  list.scrollTop = 30
  expect(move(150)).toBe(true)
  list.scrollTop = 0
  move(160)
  move(170)
  move(230)
  expect(state.status).toBe('ready')
  lift()
  expect(reload).toHaveBeenCalledOnce()
})

test('a finger that moves while the list loads does not load it again', async () => {
  const { state, reload, fail, down, move, lift } = touchList()
  down()
  move(110)
  move(200)
  lift()
  down()
  move(300)
  await fail()
  expect(state.status).toBe('resting')
  move(302)
  move(304)
  lift()
  expect(state.distance).toBe(0)
  expect(reload).toHaveBeenCalledOnce()
})
