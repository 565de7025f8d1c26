import { onMounted, ref } from 'vue'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'

const SHOWN_MS = 3000

/** The bubble beside the number of fitting houses: by itself once a day, then only when it is asked for. */
export function useHouseTip() {
  const { $simpleCache } = useApp()
  const later = useLater()
  const isShowTip = ref(false)
  let timer = 0

  function toggle(isShown = !isShowTip.value) {
    clearTimeout(timer)
    isShowTip.value = isShown
  }
  onMounted(() => {
    if ($simpleCache.get('showHouseTips')) return
    $simpleCache.put('showHouseTips', true)
    toggle(true)
    timer = later(SHOWN_MS, () => toggle(false))
  })
  return { isShowTip, toggle }
}
