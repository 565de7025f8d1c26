import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import PermissionReminder from './permission-reminder.vue'

interface Reminder {
  check(kind: string, title?: string): unknown
  openByType(kind: string, title?: string): void
  openByCode(code: number, title?: string): void
}
const CAMERA = '您需要先开启相机的权限哦 !前往设置返回'
const ALBUM = '您需要先开启访问相册的权限哦 !前往设置返回'

test.each<{ asked: string; ask: (reminder: Reminder) => void; shown: string }>([
  { asked: 'a kind', ask: ({ openByType }) => openByType('camera'), shown: `请开启相机权限${CAMERA}` },
  {
    asked: 'a kind with a title',
    ask: ({ openByType }) => openByType('album', '上传头像'),
    shown: `上传头像${ALBUM}`,
  },
  { asked: 'a kind nobody placed', ask: ({ openByType }) => openByType('record', '发送语音消息'), shown: '' },
  { asked: 'code 2', ask: ({ openByCode }) => openByCode(2), shown: `权限不足${CAMERA}` },
  { asked: 'code 11', ask: ({ openByCode }) => openByCode(11, '发送图片'), shown: `发送图片${CAMERA}` },
  { asked: 'code 12', ask: ({ openByCode }) => openByCode(12), shown: `权限不足${ALBUM}` },
  { asked: 'code 8', ask: ({ openByCode }) => openByCode(8), shown: '' },
])('$asked opens "$shown"', async ({ ask, shown }) => {
  const { mount, settled, text } = await startApp()
  ask(await mount<Reminder>(PermissionReminder, { props: { type: ['camera', 'album'] } }))
  await settled()
  expect(text()).toBe(shown)
})

test.each([
  { state: 'denied', answer: 'denied', opens: true },
  { state: 'undetermined', answer: 'undetermined', opens: false },
  { state: 'granted', answer: 'authorized', opens: false },
] as const)('the album check answers $answer', async ({ state, answer, opens }) => {
  const { mount, settled, text } = await startApp({ phone: { permissions: { photos: state } } })
  const reminder = await mount<Reminder>(PermissionReminder, { props: { type: ['album'] } })
  expect(reminder.check('album')).toBe(answer)
  expect(reminder.check('camera')).toBe(true)
  await settled()
  expect(text().includes(ALBUM)).toBe(opens)
})

test('on the way to the settings the host can keep its input, and an iPhone finds back to the page', async () => {
  const settingBefore = vi.fn()
  const { app, phone, mount, settled, tap } = await startApp({
    phone: { platform: 'ios', permissions: { camera: 'denied' } },
  })
  const props = { type: ['camera'], onSettingBefore: settingBefore }
  const reminder = await mount<Reminder>(PermissionReminder, { props, query: { id: 5 } })
  reminder.openByType('camera')
  await settled()
  await tap('前往设置')
  expect(settingBefore).toHaveBeenCalledTimes(1)
  expect(phone.calls).toContainEqual(['permissions.openSettings'])
  expect(app.storage.get('permission_back_page')).toEqual({ name: 'About', query: { id: 5 } })
  expect(app.storage.get('permissionList')).toContainEqual({ name: 'CAMERA', allow: false })
})
