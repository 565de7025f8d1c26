import { onScopeDispose, readonly, ref } from 'vue'

/** Counts seconds down to 0, for as long as the component lives. */
export function useCountdown() {
  const left = ref(0)
  let timer = 0
  function stop() {
    clearInterval(timer)
    left.value = 0
  }
  function start(seconds: number) {
    stop()
    const end = Date.now() + seconds * 1000
    function count() {
      left.value = Math.max(0, Math.round((end - Date.now()) / 1000)) // a phone that slept has missed some ticks
      if (!left.value) stop()
    }
    timer = window.setInterval(count, 1000)
    count()
  }
  onScopeDispose(stop)
  return { left: readonly(left), start, stop }
}
