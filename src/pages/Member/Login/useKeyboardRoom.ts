import { nextTick, onScopeDispose, ref, type ShallowRef } from 'vue'
import { usePage } from '@/platform/pages'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'

const MEASURE_MS = 300
const GAP = 30

/** Android's keyboard lies over the page: as far as it covers the form, the page gets room below and scrolls up. */
export function useKeyboardRoom(box: Readonly<ShallowRef<HTMLElement | null>>) {
  const { isIos, phone, windowHeight } = useApp()
  const { scroller } = usePage()
  const later = useLater()
  const isKeyboardUp = ref(false)
  const placeholderHeight = ref(0)
  let measuring = 0

  function makeRoom(height: number) {
    isKeyboardUp.value = height > 0
    clearTimeout(measuring)
    if (!height) return void (placeholderHeight.value = 0)
    measuring = later(MEASURE_MS, () => {
      const covered = height - (windowHeight - box.value!.getBoundingClientRect().height)
      if (covered <= 0) return
      placeholderHeight.value = covered + GAP
      void nextTick(() => scroller.value?.scrollTo({ top: covered + GAP, behavior: 'smooth' }))
    })
  }
  if (!isIos) onScopeDispose(phone.keyboard.onHeight(makeRoom))
  return { isKeyboardUp, placeholderHeight }
}
