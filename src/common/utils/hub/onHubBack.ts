import { watch } from 'vue'
import type { AppContext } from '@/context'

/** Whenever the hub is back after it was away: what the server has called meanwhile is lost. */
export function onHubBack({ $store }: AppContext, makeUp: () => unknown) {
  let wasAway = false
  watch(
    () => $store.state.websocketStatus,
    (isUp) => {
      if (isUp && wasAway) void makeUp()
      wasAway = !isUp
    },
  )
}
