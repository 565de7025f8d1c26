import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import type { HubFrame } from '@/common/api/hub'
import type { HubInvocation } from './frames'

async function startClassifier(options?: Parameters<typeof startApp>[0]) {
  const { app, phone, clock } = await startApp(options)
  const received = vi.fn()
  const noticed = vi.fn()
  app.events.on('receiveMessage', received)
  app.events.on('inAppReceiveMessage', noticed)
  const vibrate = vi.spyOn(phone, 'vibrate')
  const classify = (frame: unknown) => app.$store.commit('classifiedReceiveMessage', frame as HubFrame)
  /** The arguments as the screens get them. */
  const call = (target: string, ...args: unknown[]) => {
    classify({ type: 1, target, arguments: args })
    const [[, { messages }]] = received.mock.lastCall as [[unknown, { messages: HubInvocation[] }]]
    return messages[0]!.arguments
  }
  return { app, clock, classify, call, received, noticed, vibrate }
}
const message = {
  id: 'm1',
  sessionId: 's1',
  content: '你好',
  type: 2,
  addTime: '2020-01-02 03:04:05',
  isOwnerSend: false,
  isTenantSend: true,
  sessionIsTeam: true,
  chatTabs: [],
}

test('a completion and a call each come alone in their group', async () => {
  const { classify, received } = await startClassifier()
  const result = { state: 200, data: { id: 'm1' }, desc: '' }
  classify({ type: 3, invocationId: 'a', result })
  expect(received).toHaveBeenLastCalledWith([
    { type: 3, messages: [{ invocationId: 'a', ...result }] },
    { type: 1, messages: [] },
  ])
  classify({ type: 1, target: 'Unheard', arguments: [1, 2] })
  expect(received).toHaveBeenLastCalledWith([
    { type: 3, messages: [] },
    { type: 1, messages: [{ target: 'Unheard', arguments: [1, 2] }] },
  ])
})

test('arguments get one form for each target', async () => {
  const { call } = await startClassifier()
  const dates = { addDate: '2020-01-02 03:04:05', addTime: '2020-01-02 03:04' }
  const session = { sessionId: 's1', sessionIsTeam: true, isOwnerSend: false, isTenantSend: true, chatTabs: [] }
  expect(call('NewMsg', message, { ...message, id: 'm2' })).toMatchObject([
    { ...session, message: [{ id: 'm1', content: '你好', type: 2, isOwnerSend: false, ...dates }] },
    { ...session, message: [{ id: 'm2' }] },
  ])
  const confirmation = { sessionId: 's1', recordId: 'r', content: 'c', title: 't', type: 'unofficial' }
  const { sessionId, ...rest } = confirmation
  expect(call('NewConfirmByRecord', { ...confirmation, addTime: dates.addDate })).toEqual([
    { sessionId, message: [{ ...rest, ...dates }] },
  ])
  expect(call('NewServiceMsg', { id: '1', addTime: dates.addDate })).toEqual([{ id: '1', ...dates }])
  expect(call('ChatTaskComplete', { sessionId, taskId: 't' })).toEqual([{ sessionId, message: [{ taskId: 't' }] }])
  expect(call('RefreshSessionList', { id: 's1', newMsg: { addTime: 'then', content: 'c', type: 2 } })).toEqual([
    { sessionId, message: [{ addTime: 'then', content: 'c' }] },
  ])
  expect(call('UnReadCount', '12')).toBe(12)
  expect(call('RemoveSessionById', 's1')).toBe('s1')
  expect(call('CancelTenancy', { name: 'x' }, 'b1')).toEqual([{ name: 'x' }, 'b1'])
})

test('notices reach the banner only, a new version raises the update check', async () => {
  const { app, classify, received, noticed } = await startClassifier()
  const notice = { target: 'InAppForceout', arguments: ['别处登录'] }
  classify({ type: 1, ...notice })
  classify({ type: 1, target: 'AppNewVersion', arguments: [] })
  expect(noticed).toHaveBeenCalledExactlyOnceWith([notice])
  expect(received).not.toHaveBeenCalled()
  expect(app.$store.state.isCheckUpdate).toBe(true)
})

test('what is no frame is dropped, with one line when it has content', async () => {
  const { classify, received, noticed } = await startClassifier()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  for (const empty of ['', '{}', null, undefined, { type: 9 }]) classify(empty)
  expect(warn).not.toHaveBeenCalled()
  const damaged = [
    { type: 3, invocationId: 'a' },
    { type: 1, target: 'NewMsg' },
    { type: 1, target: 'NewMsg', arguments: [null] },
    { type: 1, target: 'InAppNewMsg', arguments: [null] },
  ]
  for (const frame of damaged) classify(frame)
  expect(warn).toHaveBeenCalledTimes(damaged.length)
  expect(received).not.toHaveBeenCalled()
  expect(noticed).not.toHaveBeenCalled()
  warn.mockRestore()
})

test.each([
  { platform: 'android', isOff: false, first: [150, 150], later: [150, 150] },
  { platform: 'ios', isOff: false, first: [200, 200, 200], later: [200] },
  { platform: 'android', isOff: true, first: [], later: [] },
])('new messages of others vibrate: $platform, switched off: $isOff', async ({ platform, isOff, first, later }) => {
  const storage = { isAllowVibrate: isOff }
  const { call, clock, vibrate } = await startClassifier({ phone: { platform }, storage })
  const times = () => vibrate.mock.calls.flat()
  call('NewMsg', { ...message, isOwnerSend: true })
  for (let i = 0; i < 3; i++) {
    call('NewMsg', message)
    await clock.pass(300)
  }
  expect(times()).toEqual(first)
  await clock.pass(3000)
  call('NewMsg', message)
  await clock.pass(300)
  expect(times()).toEqual([...first, ...later])
})
