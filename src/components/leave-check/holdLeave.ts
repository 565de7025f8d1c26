import { onBeforeLeave, type Move, type Page } from '@/platform/pages'
import { useApp } from '@/useApp'

/**
 * Asks before any move away from the page that can be held up: false stays. The phone's own back swipe and a forced
 * sign-out cannot.
 */
export function holdLeave(mayLeave: (to: Page, how: Move) => boolean) {
  const { sideSlipDetector, $store } = useApp()
  onBeforeLeave((to, how) => $store.state.forceExit || sideSlipDetector.isSideSlip || mayLeave(to, how))
}
