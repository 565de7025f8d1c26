import type { Network, NetworkType } from '@/platform/phone/phone'
import { createSignal } from '@/platform/phone/signal'

interface Connection extends EventTarget {
  type?: string
  effectiveType?: NetworkType
}

export function createNetwork(): Network {
  const { connection } = navigator as Navigator & { connection?: Connection }
  const changed = createSignal<{ isConnected: boolean; networkType: NetworkType }>()
  function type(): NetworkType {
    if (!navigator.onLine) return 'none'
    if (connection?.type === 'cellular') return connection.effectiveType?.replace('slow-', '') as NetworkType
    return connection?.type === 'ethernet' ? 'ethernet' : 'wifi'
  }
  const tell = () => changed.emit({ isConnected: type() !== 'none', networkType: type() })
  addEventListener('online', tell)
  addEventListener('offline', tell)
  connection?.addEventListener('change', tell)
  return { type, onChange: changed.on }
}
