import { watch } from 'vue'
import type { AppContext } from '@/context'

/** Whenever the hub is back after it was away: what the server has called meanwhile is lost. The next account begins anew. */
export function onHubBack({ $store: { state } }: AppContext, makeUp: () => unknown) {
  /** The token with which the hub was up last. */
  let owner: string | undefined
  watch(
    () => state.websocketStatus,
    (isUp) => {
      if (!isUp) return
      if (owner === state.token) void makeUp()
      owner = state.token
    },
    { immediate: true },
  )
}
