import { onBeforeUnmount, onMounted } from 'vue'

let up = false
const stopTouch = (event: TouchEvent) => event.cancelable && event.preventDefault() // so no click follows it
const stopSecondClick = (event: MouseEvent) => event.detail > 1 && (event.preventDefault(), event.stopPropagation())

/** For so many ms a quick second tap does nothing: it was not meant for what the first one uncovered. */
export function preventClick(duration = 400) {
  if (up) return
  up = true
  const touches = { capture: true, passive: false }
  window.addEventListener('touchend', stopTouch, touches)
  window.addEventListener('click', stopSecondClick, true)
  setTimeout(() => {
    up = false
    window.removeEventListener('touchend', stopTouch, touches)
    window.removeEventListener('click', stopSecondClick, true)
  }, duration)
}

const FIELDS = 'input, textarea, [contenteditable]:not([contenteditable="false"])'
const onFocusChange = ({ target }: FocusEvent) => target instanceof Element && target.matches(FIELDS) && preventClick()

/** The keyboard comes and goes with a field, and the page moves under the finger. */
export function useFieldGuard() {
  onMounted(() => {
    window.addEventListener('focus', onFocusChange, true)
    window.addEventListener('blur', onFocusChange, true)
  })
  onBeforeUnmount(() => {
    window.removeEventListener('focus', onFocusChange, true)
    window.removeEventListener('blur', onFocusChange, true)
  })
}
