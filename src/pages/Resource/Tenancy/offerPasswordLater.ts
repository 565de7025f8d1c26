import { nextTick } from 'vue'
import { onBeforeLeave, onUnload } from '@/platform/pages'
import { useApp } from '@/useApp'

/** Who signs in with a new number to publish a request is offered a password only once this page is left. */
export function offerPasswordLater() {
  const { $router, $store } = useApp()
  let isDue = false
  onBeforeLeave(({ name, view }) => {
    if (name !== 'SetPwd') return true
    isDue = true
    view().catch(() => {}) // fetched by then, it opens before the page below shows its guides
    return false
  })
  // The page that comes next may have a reason to wait, too.
  onUnload(() => void nextTick(() => isDue && $store.state.token && void $router.push('SetPwd')))
}
