import { reactive } from 'vue'
import { useLater } from '@/utils/useLater'

/** A list that is pulled down so far, in px, loads anew; while it loads, it stays there. */
const READY = 50
const DONE_MS = 200

interface Pull {
  status: 'resting' | 'pulled' | 'ready' | 'loading' | 'done'
  /** How far the list has come down, in px. */
  distance: number
  /** It follows a finger. */
  held: boolean
}

/** Lets a finger pull a list down by its top. `reload` answers whether a new page has come. */
export function usePull(scrollTop: () => number, reload: () => Promise<boolean>) {
  const state = reactive<Pull>({ status: 'resting', distance: 0, held: false })
  const later = useLater()
  let from: { x: number; y: number } | undefined

  const isBusy = () => state.status === 'loading' || state.status === 'done'
  const rest = () => Object.assign(state, { status: 'resting', distance: 0 })
  const placeOf = ({ touches: [finger] }: TouchEvent) => ({ x: finger!.clientX, y: finger!.clientY })

  function start(event: TouchEvent) {
    from = scrollTop() > 0 ? undefined : placeOf(event)
  }
  function move(event: TouchEvent) {
    if (isBusy()) return
    if (!from) return start(event) // the list may have come to its top under the finger
    const { x, y } = placeOf(event)
    const way = y - from.y
    if (!state.held && way <= Math.abs(x - from.x)) return
    if (event.cancelable) event.preventDefault()
    const distance = way <= READY ? Math.max(0, way) : READY + (way - READY) / 4
    Object.assign(state, { held: true, distance, status: distance > READY ? 'ready' : 'pulled' })
  }
  async function release() {
    if (!state.held) return
    state.held = false
    if (state.status !== 'ready') return rest()
    Object.assign(state, { status: 'loading', distance: READY })
    if (!(await reload())) return rest()
    state.status = 'done'
    later(DONE_MS, rest)
  }
  return { state, start, move, release }
}
