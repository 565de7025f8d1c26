import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import type { Connect } from 'vite'
import { WebSocketServer } from 'ws'
import { ConnectionCut } from './answer.ts'
import { worldName, type Backend } from './backend.ts'
import { HUB_PATH } from './hub.ts'

/** Puts the back-end in front of a server of the app. */
export function attach(backend: Backend, server: { middlewares: Connect.Server; httpServer: unknown }) {
  if (!server.httpServer) return // the unit tests start vite without a port
  server.middlewares.use((request, response, next) => {
    if (!backend.serves(request.method!, request.url!, request.headers)) return next()
    answer(backend, request, response).catch((error) => {
      if (!(error instanceof ConnectionCut)) console.error(error)
      response.flushHeaders() // browsers ask again by themselves when nothing has come
      request.socket.destroy()
    })
  })
  listen(backend, server.httpServer as Server)
}

/** The bodies come plain, whatever their "content-encoding" says. */
async function answer(backend: Backend, request: IncomingMessage, response: ServerResponse) {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk as Buffer)
  const { method } = request
  const asked = new Request(new URL(request.url!, 'http://127.0.0.1'), {
    method,
    headers: Object.fromEntries(Object.entries(request.headers).map(([name, value]) => [name, String(value)])),
    body: method === 'GET' || method === 'HEAD' ? undefined : Buffer.concat(chunks),
  })
  const answered = await backend.handle(asked)
  response.writeHead(answered.status, Object.fromEntries(answered.headers))
  response.end(Buffer.from(await answered.arrayBuffer()))
}

function listen(backend: Backend, server: Server) {
  const sockets = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const url = new URL(request.url!, 'http://127.0.0.1')
    if (url.pathname.toLowerCase() !== HUB_PATH.toLowerCase()) return // the dev server's own reloading socket
    sockets.handleUpgrade(request, socket, head, (wire) => {
      const token = url.searchParams.get('access_token') ?? ''
      const connection = backend.hub.connect(worldName(request.headers.cookie), token, wire)
      wire.on('message', (data) => void connection.receive((data as Buffer).toString()))
      wire.on('close', connection.closed)
      wire.on('error', () => wire.terminate())
    })
  })
}
