import { createHttp } from './http.ts'
import type { Platform } from './index.ts'
import { createSimulatedPhone } from './phone/index.ts'
import { createStorage } from './storage.ts'

/** The app in a browser window. */
export function createBrowserPlatform(): Promise<Platform> {
  const send: typeof fetch = (...request) => fetch(...request)
  return Promise.resolve({
    phone: createSimulatedPhone(),
    storage: createStorage(() => localStorage),
    http: createHttp(send),
    socket: { fetch: send, WebSocket },
  })
}
