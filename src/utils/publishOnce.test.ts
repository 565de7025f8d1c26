import { expect, test, vi } from 'vitest'
import { startApp } from '../../tests/harness.ts'
import type { Storage } from '@/platform/storage'
import { types_mu } from '@/store'
import { publishOnce } from './publishOnce'

const LOST = { fromApi: '/houses -0' }
const REFUSED = { fromApi: '/houses -1' }
/** What a server can do with a house. */
const fates = {
  taken: { isTaken: true },
  'taken without an answer': { isTaken: true, error: LOST },
  'taken before the network went': { isTaken: true, error: LOST, isGone: true },
  'lost on the way': { isTaken: false, error: LOST },
  refused: { isTaken: false, error: REFUSED },
} satisfies Record<string, { isTaken: boolean; error?: object; isGone?: boolean }>

async function start(houses = [{ id: 'first', name: '嘉林花园' }], storage?: Storage) {
  const { app } = await startApp({ as: '13800000002', storage })
  let fate: { isTaken: boolean; error?: object; isGone?: boolean }
  let isGone = false
  const publish = publishOnce(app, {
    send(...names: string[]) {
      const id = `${names[0]} ${houses.length}`
      if (fate.isTaken) houses.unshift({ id, name: names[0]! })
      isGone = !!fate.isGone
      return fate.error ? Promise.reject(fate.error as Error) : Promise.resolve(id)
    },
    list: () => (isGone ? Promise.reject(LOST as unknown as Error) : Promise.resolve([...houses])),
    isOf: (house, name) => house.name.startsWith(name.split(' ')[0]!), // the list does not tell all
  })
  return {
    app,
    houses,
    /** Answers whether the house counts as published. */
    async enter(name: string, happens: keyof typeof fates) {
      fate = fates[happens]
      return publish(name).then(
        (id) => houses.some((house) => house.id === id),
        () => false,
      )
    },
  }
}

test('what was taken without an answer counts as published; an equal one afterwards is another one', async () => {
  const { enter, houses } = await start()
  expect(await enter('嘉林花园', 'taken without an answer')).toBe(true)
  expect(houses).toHaveLength(2)
  expect(await enter('嘉林花园', 'taken')).toBe(true)
  expect(houses).toHaveLength(3)
})

test('what was not taken is sent again, whatever else has been published', async () => {
  const { enter, houses } = await start()
  expect(await enter('嘉林花园', 'lost on the way')).toBe(false)
  expect(await enter('嘉林花园 2室', 'taken')).toBe(true)
  expect(await enter('嘉林花园', 'refused')).toBe(false)
  expect(await enter('嘉林花园', 'taken')).toBe(true)
  expect(houses.map(({ name }) => name)).toEqual(['嘉林花园', '嘉林花园 2室', '嘉林花园'])
})

test('nothing is sent while the list cannot be read; what was taken is found later, also by a new start', async () => {
  const { app, enter, houses } = await start()
  expect(await enter('嘉林花园', 'taken before the network went')).toBe(false)
  expect(await enter('嘉林花园', 'taken')).toBe(false)
  expect(houses).toHaveLength(2)
  const later = await start(houses, app.storage)
  expect(await later.enter('嘉林花园', 'taken')).toBe(true)
  expect(houses).toHaveLength(2)
})

test('of several at once only those are sent again that were not taken, also of two equal ones', async () => {
  const houses = [{ id: 'first', name: '嘉林花园' }]
  const { app } = await startApp({ as: '13800000002' })
  const send = vi.fn((...names: string[]) => {
    houses.unshift(...names.slice(0, 2).map((name) => ({ id: `${name} ${Math.random()}`, name })))
    return names.length > 2 ? Promise.reject(LOST as unknown as Error) : Promise.resolve()
  })
  const publish = publishOnce(app, {
    send,
    list: (count) => Promise.resolve(houses.slice(0, count)),
    isOf: (house, name: string) => house.name === name,
  })
  const all = ['嘉林花园', '碧海湾', '嘉林花园', '华侨城']
  await expect(publish(...all)).rejects.toBe(LOST)
  await publish(...all)
  expect(send.mock.calls).toEqual([all, ['嘉林花园', '华侨城']])
})

test('nothing is published in the name of whoever has signed in while the list was read', async () => {
  const { app } = await startApp({ as: '13800000002' })
  const send = vi.fn(() => Promise.resolve())
  const list = () => {
    app.$store.commit(types_mu.SETTOKEN, 'next')
    return Promise.resolve([])
  }
  await expect(publishOnce(app, { send, list, isOf: (_, name: string) => !name })('嘉林花园')).rejects.toThrow(
    'account',
  )
  expect([send.mock.calls, app.storage.get('unanswered')]).toEqual([[], ''])
})
