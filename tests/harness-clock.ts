import { vi } from 'vitest'

const nextTurn = setImmediate

/** A clock that stands still until it is told to go on, and the time limits of requests by it. */
export function startClock() {
  vi.useFakeTimers({ now: Math.floor(Date.now() / 1000) * 1000 }) // expiries count whole seconds
  const timeout = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const controller = new AbortController()
    setTimeout(() => controller.abort(new DOMException('The time ran out', 'TimeoutError')), ms)
    return controller.signal
  })
  // The browser is idle as soon as it has nothing to do at this moment.
  Object.assign(window, {
    requestIdleCallback: (done: () => void) => setTimeout(done),
    cancelIdleCallback: clearTimeout,
  })
  const turn = async () => {
    await vi.advanceTimersByTimeAsync(0)
    await new Promise((done) => nextTurn(done))
  }
  return {
    turn,
    /** Lets so many ms go by. */
    async pass(ms: number) {
      await turn()
      await vi.advanceTimersByTimeAsync(ms)
      await turn()
    },
    end() {
      timeout.mockRestore()
      vi.useRealTimers()
    },
  }
}
