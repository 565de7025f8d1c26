import { getCurrentScope, onScopeDispose } from 'vue'

/** The first call runs at once; of those within the next `ms` only the last one runs, at their end. */
export function throttle<Args extends unknown[]>(run: (...args: Args) => void, ms: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let latest: Args | undefined
  function end() {
    timer = undefined
    if (!latest) return
    const args = latest
    latest = undefined
    call(...args)
  }
  function call(...args: Args) {
    if (timer) {
      latest = args
      return
    }
    timer = setTimeout(end, ms)
    run(...args)
  }
  if (getCurrentScope()) onScopeDispose(() => clearTimeout(timer))
  return call
}
