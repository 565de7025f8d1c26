import { onScopeDispose, ref, type ShallowRef } from 'vue'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'

const MEASURE_MS = 300
const GAP = 30

/** Android's keyboard lies over the page: room under the form lets the page scroll as far as it covers the form. */
export function useKeyboardRoom(box: Readonly<ShallowRef<HTMLElement | null>>) {
  const { isIos, phone, windowHeight } = useApp()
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
      if (covered > 0) placeholderHeight.value = covered + GAP
    })
  }
  if (!isIos) onScopeDispose(phone.keyboard.onHeight(makeRoom))
  return { isKeyboardUp, placeholderHeight }
}
