import { createHttp } from './http'
import type { Platform } from './index'
import { createBrowserPhone } from './phone/browserPhone'
import type { Phone } from './phone/phone'
import { createSimulatedPhone } from './phone/simulatedPhone'
import { createStorage } from './storage'
import { whenIdle } from './whenIdle'

/** A build for a real server has a plain browser phone, and nothing of the simulated one. */
function createPhone(): Phone {
  if (import.meta.env.VITE_API_HOST) return createBrowserPhone()
  const platform = new URLSearchParams(location.search).get('platform')
  return Object.assign(window, { phone: createSimulatedPhone(platform ? { platform } : {}) }).phone
}

/** The app in a browser window. */
export function createBrowserPlatform(): Platform {
  const phone = createPhone()
  /** The first page is drawn before the server is asked for anything: the answers would only hold it up. */
  const isDrawn = new Promise<void>(whenIdle)
  async function send(...request: Parameters<typeof fetch>) {
    await isDrawn
    if (phone.network.type() === 'none') throw new TypeError('No network')
    return fetch(...request)
  }
  return {
    phone,
    storage: createStorage(() => localStorage),
    http: createHttp(send),
    socket: { fetch: send, WebSocket },
  }
}
