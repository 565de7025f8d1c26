import { defineComponent, h, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import type { HubFrame } from '@/common/api/hub'
import { useHubCalls } from './useHubCalls'

test('a screen handles its calls one at a time and in order, also after a faulty one, until it is gone', async () => {
  const { app, backend, clock, mount, settled } = await startApp({ as: '13800000002' })
  const log: unknown[] = []
  vi.stubGlobal('reportError', () => log.push('reported'))
  const isOpen = ref(true)
  const Screen = defineComponent({
    setup() {
      useHubCalls({
        async MsgRead(id) {
          log.push(`begin ${id}`)
          await new Promise((done) => setTimeout(done, 100))
          if (id === 'a') throw new Error('A faulty screen')
          log.push(`end ${id}`)
        },
        UnReadCount: (count) => void log.push(count),
      })
      return () => h('p')
    },
  })
  await mount(defineComponent({ setup: () => () => isOpen.value && h(Screen) }))
  app.$utils.socketInit()
  await clock.pass(0)

  await backend.callHub('MsgRead', ['a'])
  await backend.callHub('MsgRead', ['b'])
  await backend.callHub('RefreshConfig', [])
  await backend.callHub('UnReadCount', [3])
  expect(log).toEqual(['begin a'])
  await clock.pass(200)
  expect(log).toEqual(['begin a', 'reported', 'begin b', 'end b', 3])

  await backend.callHub('MsgRead', ['c'])
  await backend.callHub('MsgRead', ['d'])
  isOpen.value = false
  await settled()
  await clock.pass(500)
  await backend.callHub('UnReadCount', [4])
  expect(log.slice(5)).toEqual(['begin c', 'end c'])
  vi.unstubAllGlobals()
})

test('calls that have piled up are taken together, in their order, with the newest counts', async () => {
  const { app, mount } = await startApp({ as: '13800000002' })
  const heard: unknown[] = []
  const note = (call: unknown) => void heard.push(call)
  const Screen = defineComponent({
    setup() {
      useHubCalls({
        NewMsg: (items) => note([items.map(({ sessionId }) => sessionId), items[0]!.systemUnReadCount]),
        AddMatchTenancy: note,
        CancelTenancy: ([{ name }]) => note(name),
      })
      return () => h('p')
    },
  })
  await mount(Screen)
  const call = (target: string, args: unknown[]) =>
    app.$utils.classifyFrame({ type: 1, target, arguments: args } as HubFrame)
  const message = { addTime: '2026-12-01 08:00:00', chatTabs: [] }
  for (let count = 1; count <= 3; count++)
    call('NewMsg', [{ ...message, sessionId: `s${count}`, systemUnReadCount: count }])
  for (const id of ['a', 'b']) call('AddMatchTenancy', [{ tenantIds: [id] }, `bubble ${id}`])
  for (const name of ['小张', '小李']) call('CancelTenancy', [{ name }, name])
  call('AddMatchTenancy', [{ tenantIds: ['c'] }])
  await vi.waitFor(() => expect(heard).toHaveLength(5))
  expect(heard).toEqual([
    [['s1', 's2', 's3'], 3],
    [{ tenantIds: ['a', 'b'] }, 'bubble a', 'bubble b'],
    '小张',
    '小李',
    [{ tenantIds: ['c'] }],
  ])
})
