import type { Backend } from './backend.ts'
import { sleep } from './time.ts'

/** The two ways to a back-end without a port. */
export function connectInProcess(backend: Backend) {
  const sockets = new Set<InProcessSocket>()
  const state = { online: true }
  /** Requests on their way, but for those whose answer is held back: it comes only when time goes by. */
  const underWay = new Set<Request>()

  const send: typeof fetch = async (input, init) => {
    if (!state.online) throw new TypeError('Failed to fetch')
    const signal = init?.signal
    signal?.throwIfAborted()
    const aborted = new Promise<never>((_, reject) =>
      signal?.addEventListener('abort', () => reject(signal.reason as Error), { once: true }),
    )
    // eslint-disable-next-line @typescript-eslint/no-base-to-string -- the app asks by address only
    const request = new Request(new URL(String(input), 'http://127.0.0.1:5173'), { ...init, signal: undefined })
    const hold = async (ms: number) => {
      underWay.delete(request)
      await sleep(ms)
      if (!signal?.aborted) underWay.add(request)
    }
    underWay.add(request)
    try {
      const response = await Promise.race([backend.handle(request, hold), aborted])
      if (!state.online) throw new TypeError('Failed to fetch')
      return response
    } finally {
      underWay.delete(request)
    }
  }

  class InProcessSocket {
    static readonly CONNECTING = 0
    static readonly OPEN = 1
    static readonly CLOSING = 2
    static readonly CLOSED = 3
    readyState: number = InProcessSocket.CONNECTING
    onopen?: (event: object) => void
    onmessage?: (event: { data: string }) => void
    onclose?: (event: object) => void
    onerror?: (event: object) => void
    #connection: ReturnType<Backend['hub']['connect']>

    constructor(address: string | URL) {
      const token = new URL(address).searchParams.get('access_token') ?? ''
      this.#connection = backend.hub.connect('', token, {
        send: (data) => queueMicrotask(() => this.readyState === InProcessSocket.OPEN && this.onmessage?.({ data })),
        close: () => this.close(),
      })
      sockets.add(this)
      queueMicrotask(() => {
        if (!state.online) return this.close()
        if (this.readyState !== InProcessSocket.CONNECTING) return
        this.readyState = InProcessSocket.OPEN
        this.onopen?.({})
      })
    }
    send(data: string) {
      if (this.readyState !== InProcessSocket.OPEN) throw new Error('The socket is not open')
      queueMicrotask(() => void this.#connection.receive(data))
    }
    close() {
      if (this.readyState >= InProcessSocket.CLOSING) return
      this.readyState = InProcessSocket.CLOSED
      sockets.delete(this)
      this.#connection.closed()
      queueMicrotask(() => this.onclose?.({}))
    }
  }

  return {
    fetch: send,
    WebSocket: InProcessSocket as unknown as typeof WebSocket,
    /** How many answers come without letting time pass. */
    get waiting() {
      return underWay.size
    },
    /** The network between the app and the back-end. Its end cuts the hub, too. */
    setOnline(online: boolean) {
      state.online = online
      if (!online) for (const socket of [...sockets]) socket.close()
    },
  }
}
