import { onScopeDispose } from 'vue'

/** `setTimeout` that ends with the component: whatever is asked for once it is gone never runs. */
export function useLater() {
  const timers = new Set<number>()
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    timers.forEach(clearTimeout)
  })
  return (ms: number, run: () => void) => {
    if (isGone) return 0
    const timer = window.setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
    return timer
  }
}
