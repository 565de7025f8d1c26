import { onScopeDispose, ref } from 'vue'
import { useApp } from '@/useApp'

export const SOON = '短时间'

/** Counts down to a moment as 'MM:SS', without the hours; then it is soon. */
export function useTimeLeft() {
  const { $utils } = useApp()
  const text = ref(SOON)
  let timer = 0

  function stop() {
    clearInterval(timer)
    text.value = SOON
  }
  function start(end: number) {
    stop()
    const begin = Date.now()
    const seconds = Math.floor((end - begin) / 1000)
    function tick() {
      const left = seconds - Math.round((Date.now() - begin) / 1000) // a phone that slept has missed some ticks
      if (!(left > 0)) return stop()
      text.value = $utils.formatMintues(left)
    }
    timer = window.setInterval(tick, 1000)
    tick()
  }
  onScopeDispose(stop)
  return { text, start, stop }
}
