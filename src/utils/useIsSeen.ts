import { inject, ref } from 'vue'
import { LAYER_SHOWN } from '@/components/velto-popup/layer'
import { usePage } from '@/platform/pages'

/** Tells whether the user is at this part of the app: no page lies over its own, and its tab is the open one. */
export function useIsSeen() {
  const page = usePage()
  const isTabShown = inject(LAYER_SHOWN, ref(true))
  return () => page.isOnTop && isTabShown.value
}
