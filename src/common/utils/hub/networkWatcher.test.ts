import { expect, test } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import { types_mu } from '@/store'
import { SocketWatcher } from './networkWatcher'

async function startWatcher(options: Parameters<typeof startApp>[0] = { as: '13800000002' }) {
  const { app, phone, backend, clock } = await startApp(options)
  app.$utils.socketInit()
  await clock.pass(0)
  const watcher = new SocketWatcher(app)
  watcher.init()
  /** The status after each of so many pings. */
  async function statuses(pings: number) {
    const found: number[] = []
    for (let ping = 0; ping < pings; ping++) {
      await clock.pass(4000)
      found.push(app.$store.state.networkStatus)
    }
    return found
  }
  return { app, backend, phone, watcher, statuses }
}

test('a hub that cannot be reached shows with the second failed ping, until one succeeds', async () => {
  const { backend, watcher, statuses } = await startWatcher()
  expect(await statuses(1)).toEqual([0])
  backend.setOnline(false)
  expect(await statuses(3)).toEqual([0, 2, 2])
  expect(watcher.reconnectionCounts).toBe(3)
  backend.setOnline(true)
  expect(await statuses(1)).toEqual([0])
  expect(watcher.reconnectionCounts).toBe(0)
})

test('failures in the background are not counted', async () => {
  const { app, backend, watcher, statuses } = await startWatcher()
  backend.setOnline(false)
  app.$store.commit(types_mu.CHANGEAPPSTATUS, 'hide')
  watcher.frozen()
  expect(await statuses(3)).toEqual([0, 0, 0])
  app.$store.commit(types_mu.CHANGEAPPSTATUS, 'show')
  watcher.recovery()
  expect(await statuses(2)).toEqual([0, 2])
})

test('a phone without network is offline at once, and back with its first ping', async () => {
  const { app, phone, statuses } = await startWatcher()
  phone.network('none')
  expect(app.$store.state.networkStatus).toBe(1)
  expect(await statuses(2)).toEqual([1, 1])
  phone.network('wifi')
  expect(app.$store.state.networkStatus).toBe(0)
})

test('while nobody is signed in only the phone itself can be offline, until the next turn', async () => {
  const { app, phone, statuses } = await startWatcher({})
  phone.network('none')
  expect(app.$store.state.networkStatus).toBe(1)
  expect(await statuses(1)).toEqual([0])
})
