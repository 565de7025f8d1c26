import { onBeforeUnmount, onMounted } from 'vue'

/** How long the guard that is up lasts, 0 while none is. */
let guarded = 0
let timer: ReturnType<typeof setTimeout> | undefined
const stopTouch = (event: TouchEvent) => event.cancelable && event.preventDefault() // so no click follows it
const stopSecondClick = (event: MouseEvent) => event.detail > 1 && (event.preventDefault(), event.stopPropagation())

/** For so many ms a quick second tap does nothing: it was not meant for what the first one uncovered. */
export function preventClick(duration = 400) {
  if (duration <= guarded) return // the guard that is up does, unless this one has to last longer
  guarded = duration
  const touches = { capture: true, passive: false }
  window.addEventListener('touchend', stopTouch, touches)
  window.addEventListener('click', stopSecondClick, true)
  clearTimeout(timer)
  timer = setTimeout(() => {
    guarded = 0
    window.removeEventListener('touchend', stopTouch, touches)
    window.removeEventListener('click', stopSecondClick, true)
  }, duration)
}

export const isField = (target: EventTarget | null) =>
  target instanceof HTMLElement && (target.matches('input, textarea') || target.isContentEditable)

/** The keyboard comes and goes with a field, and the page moves under the finger. */
export function useFieldGuard() {
  // Made anew for each page: a listener that pages share would end with the first of them that closes.
  const onFocusChange = ({ target }: FocusEvent) => isField(target) && preventClick()
  onMounted(() => {
    window.addEventListener('focus', onFocusChange, true)
    window.addEventListener('blur', onFocusChange, true)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('focus', onFocusChange, true)
    window.removeEventListener('blur', onFocusChange, true)
  })
}
