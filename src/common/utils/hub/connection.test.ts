import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import type { AppContext } from '@/context'

const TENANT = '13800000001'
const LANDLORD = '13800000002'

async function startHub(options: Parameters<typeof startApp>[0] = { as: LANDLORD }) {
  const started = await startApp(options)
  const { app, backend, clock } = started
  const displayed = vi.fn()
  backend.world.hubMethods = { AppDisplay: displayed }
  const sockets = recordSockets(app)
  const heard = vi.fn()
  app.events.on('receiveMessage', ([, calls]) => calls.messages.forEach((call) => heard(call.arguments)))
  app.$utils.socketInit()
  await clock.pass(0)
  return { ...started, displayed, sockets, heard, isUp: () => app.$store.state.websocketStatus }
}

function recordSockets({ socket }: AppContext) {
  const sockets: WebSocket[] = []
  socket.WebSocket = class extends socket.WebSocket {
    constructor(url: string | URL) {
      super(url)
      sockets.push(this)
    }
  }
  return sockets
}

test('it starts and tells once that the app is in front', async () => {
  const { app, clock, displayed, isUp } = await startHub()
  expect(isUp()).toBe(true)
  app.$utils.signalr_start()
  await clock.pass(5000)
  const clientId = await app.phone.push.clientId()
  const message = { displayStatus: 3, clientId, invocationId: expect.any(String) as string }
  expect(displayed).toHaveBeenCalledExactlyOnceWith(message, expect.anything())
})

test('without a token nothing is built', async () => {
  const { app, clock, sockets } = await startHub({})
  app.$utils.signalr_start()
  await clock.pass(5000)
  expect(sockets).toHaveLength(0)
  await expect(app.$utils.socketClose()).resolves.toBe('connection.stop')
})

test('a cut connection is back within a second of the network, and calls arrive once', async () => {
  const { backend, clock, heard, isUp } = await startHub()
  for (let time = 0; time < 2; time++) {
    backend.setOnline(false)
    await clock.pass(10_000)
    expect(isUp()).toBe(false)
    backend.setOnline(true)
    await clock.pass(1000)
    expect(isUp()).toBe(true)
  }
  await backend.callHub('UnReadCount', [4])
  expect(heard).toHaveBeenCalledExactlyOnceWith(4)
})

test('a server that no longer calls "ping" is left after 20 s', async () => {
  const { clock, sockets, isUp } = await startHub()
  await clock.pass(30_000) // two pings
  sockets[0]!.onmessage = null
  await clock.pass(19_900)
  expect(sockets).toHaveLength(1)
  await clock.pass(200)
  expect([sockets.length, isUp()]).toEqual([2, true])
  await clock.pass(60_000)
  expect(sockets).toHaveLength(2)
})

test('a refused token is not tried again until the app comes to the front', async () => {
  const { app, backend, clock, isUp } = await startHub({ storage: { token: 'unknown' } })
  const starts = () => backend.requests().filter(({ path }) => path.includes('negotiate')).length
  await clock.pass(10_000)
  expect([isUp(), starts()]).toEqual([false, 1])
  app.$utils.checkSocketStatus()
  await clock.pass(10_000)
  expect(starts()).toBe(2)
})

test('what broke unnoticed in the background is mended as soon as the app is in front', async () => {
  const { app, clock, sockets, isUp } = await startHub()
  sockets[0]!.onclose = null
  sockets[0]!.close()
  expect(isUp()).toBe(true)
  app.$utils.checkSocketStatus()
  await clock.pass(0)
  expect([sockets.length, isUp(), app.$utils.signalr_getState()]).toEqual([2, true, true])
})

test('a start that runs already when the app comes to the front costs no second', async () => {
  const { app, backend, clock, isUp } = await startHub()
  backend.setOnline(false)
  backend.setOnline(true)
  while (isUp()) await Promise.resolve() // the next start begins in the same moment
  app.$utils.checkSocketStatus()
  await clock.pass(0)
  expect(isUp()).toBe(true)
})

test('a server that closes every connection at once is tried once a second', async () => {
  const { app, clock, sockets } = await startHub()
  const { WebSocket } = app.socket
  app.socket.WebSocket = class extends WebSocket {
    constructor(url: string | URL) {
      super(url)
      setTimeout(() => this.close(), 10)
    }
  }
  sockets[0]!.close()
  await clock.pass(10_000)
  expect(sockets.length).toBeGreaterThan(5)
  expect(sockets.length).toBeLessThan(13)
})

test('another account gets a connection of its own, also while the first one is still starting', async () => {
  const { app, backend, clock, sockets, heard, isUp } = await startHub()
  const { world } = backend
  backend.setOnline(false)
  backend.setOnline(true)
  app.$store.commit(app.$store.state.types_mu.SETTOKEN, world.signIn(world.personByPhone(TENANT)!))
  app.$utils.socketInit()
  await clock.pass(0)
  expect(isUp()).toBe(true)
  expect(sockets.filter(({ readyState }) => readyState === WebSocket.OPEN)).toHaveLength(1)
  expect([await backend.callHub('UnReadCount', [1]), await backend.callHub('UnReadCount', [2], TENANT)]).toEqual([0, 1])
  expect(heard).toHaveBeenCalledExactlyOnceWith(2)
})

test('after a sign-out it stays closed', async () => {
  const { app, clock, sockets, isUp } = await startHub()
  app.$store.commit(app.$store.state.types_mu.CLEARTOKEN)
  await app.$utils.socketClose()
  await clock.pass(60_000)
  expect([sockets.length, isUp()]).toEqual([1, false])
})

test('a damaged message costs one line in the console, and the next one arrives', async () => {
  const { clock, sockets, heard, isUp } = await startHub()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const call = { type: 1, target: 'allmsg', arguments: [{ type: 1, target: 'UnReadCount', arguments: [3] }] }
  sockets[0]!.onmessage!(new MessageEvent('message', { data: `{"type":1,"tar\x1e${JSON.stringify(call)}\x1e` }))
  await clock.pass(0)
  expect(heard).toHaveBeenCalledExactlyOnceWith(3)
  expect([warn.mock.calls.length, isUp()]).toEqual([1, true])
  warn.mockRestore()
})
