import { createHttp } from './http.ts'
import type { Platform } from './index.ts'
import type { Phone } from './phone/phone.ts'
import { createStorage } from './storage.ts'

/** A build for a real server has a plain browser phone, and nothing of the simulated one. */
async function createPhone(): Promise<Phone> {
  if (import.meta.env.VITE_API_HOST) return (await import('./phone/browserPhone.ts')).createBrowserPhone()
  const { createSimulatedPhone } = await import('./phone/simulatedPhone.ts')
  const platform = new URLSearchParams(location.search).get('platform')
  return Object.assign(window, { phone: createSimulatedPhone(platform ? { platform } : {}) }).phone
}

/** The app in a browser window. */
export async function createBrowserPlatform(): Promise<Platform> {
  const phone = await createPhone()
  const send: typeof fetch = (...request) =>
    phone.network.type() === 'none' ? Promise.reject(new TypeError('No network')) : fetch(...request)
  return {
    phone,
    storage: createStorage(() => localStorage),
    http: createHttp(send),
    socket: { fetch: send, WebSocket },
  }
}
