import { onScopeDispose } from 'vue'

/** `setTimeout` that ends with the component. */
export function useLater() {
  const timers = new Set<number>()
  onScopeDispose(() => timers.forEach(clearTimeout))
  return (ms: number, run: () => void) => {
    const timer = window.setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
    return timer
  }
}
