import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import { types_mu } from '@/store'
import type { PhoneProofProps } from './usePhoneProof'
import VeltoBindphone from './velto-bindphone.vue'

const RENTER = '13800000001'
const STRANGER = '13912345678'
interface Popup {
  open(start?: { phoneNumber?: string; phoneArea?: 86 | 44; toInputVerCode?: boolean }): Promise<void>
  close(): void
  showMessage(text: string): void
}

async function openPopup(props: PhoneProofProps, options?: Parameters<typeof startApp>[0], start = {}) {
  const app = await startApp(options)
  const heard = { callback: vi.fn(), close: vi.fn(), isLogin: vi.fn() }
  const listeners = { onCallback: heard.callback, onClose: heard.close, 'onUpdate:isLogin': heard.isLogin }
  const popup = await app.mount<Popup>(VeltoBindphone, { props: { ...props, ...listeners }, page: 'AddRenting' })
  await popup.open(start)
  await app.clock.pass(300)
  const askFor = async (phone: string) => {
    await app.fill('手机号', phone)
    await app.tap('获取验证码')
    await app.clock.pass(300)
  }
  const codesFor = () =>
    app.backend.requests('GetAccountVerCode').map(({ path }) => new URLSearchParams(path.split('?')[1]).get('phone'))
  return { ...app, ...heard, popup, askFor, codesFor }
}

test('a visitor is signed in', async () => {
  const { app, askFor, fill, callback, close, isLogin, clock } = await openPopup({ type: 1 })
  await askFor(RENTER)
  await fill('验证码', '123456')
  await clock.pass(300)
  expect(isLogin.mock.calls).toEqual([[true]])
  expect(callback.mock.calls).toEqual([[expect.objectContaining({ nickName: '李小雨' })]])
  expect(close).toHaveBeenCalledTimes(1)
  expect(app.$store.state.token).not.toBe('')
  expect(app.storage.get('auth_method')).toBe('')
})

test('a sign-in that got no record of its user can be tried again', async () => {
  const { backend, askFor, fill, text, callback } = await openPopup({ type: 1 })
  await askFor(RENTER)
  backend.answer('GetUserInfo', { state: 400, desc: '请稍后再试' })
  await fill('验证码', '123456')
  expect(callback).not.toHaveBeenCalled()
  expect(text()).toContain('请稍后再试')
  await fill('验证码', '123456')
  expect(callback).toHaveBeenCalledTimes(1)
  expect(backend.requests('AccountLogin')).toHaveLength(1) // a code counts once
})

test('a first phone is bound; a refused code can be typed again', async () => {
  const { app, backend, askFor, fill, text, callback } = await openPopup({ type: 5 }, { as: RENTER })
  backend.world.personByPhone(RENTER)!.phone = ''
  await askFor(STRANGER)
  await fill('验证码', '999999')
  expect(text()).toContain('验证码错误')
  backend.answer('GetUserInfo', { status: 0 }) // the phone is bound all the same
  await fill('验证码', '123456')
  expect(callback.mock.calls).toEqual([[expect.objectContaining({ phoneNumber: STRANGER })]])
  expect(app.$store.state.userInfo).toMatchObject({ nickName: '李小雨', phoneNumber: STRANGER })
})

test('a phone that the server has bound without an answer is told as bound when it is tried again', async () => {
  const { backend, askFor, fill, text, callback, clock } = await openPopup({ type: 5 }, { as: RENTER })
  backend.world.personByPhone(RENTER)!.phone = ''
  await askFor(STRANGER)
  backend.answer('SetUserBindPhone', { delay: 16_000 }) // the app has given up by then
  await fill('验证码', '123456')
  await clock.pass(16_000)
  expect(text()).toContain('获取信息失败，请检查网络')
  await fill('验证码', '123456')
  expect(callback.mock.calls).toEqual([[expect.objectContaining({ phoneNumber: STRANGER })]])
})

test.each([
  ['verifyOnly', { type: 1, verifyOnly: true } as const],
  ['the password', { type: 3 } as const],
])('with %s the host gets the phone and its code, and the sheet stays', async (_, props) => {
  const start = { phoneNumber: RENTER, phoneArea: 86 }
  const { tap, clock, fill, text, callback, close, popup } = await openPopup(props, { as: RENTER }, start)
  await tap('获取验证码')
  await clock.pass(300)
  await fill('验证码', '654321')
  expect(callback.mock.calls).toEqual([[{ phoneNumber: RENTER, verifyCode: '654321', phoneArea: 86 }]])
  expect(close).not.toHaveBeenCalled()
  popup.showMessage('不对')
  await fill('验证码', '123456')
  expect(text()).toContain('不对')
  expect(callback).toHaveBeenCalledTimes(2)
})

test('the wait: same number, other number, the keyboard, another popup', async () => {
  const first = await openPopup({ type: 1 })
  const { askFor, codesFor, tap, text, clock, popup, find } = first
  await askFor(RENTER)
  expect(text()).toContain('短信发送成功，请注意查收')
  await clock.pass(9700)
  expect(text()).toContain('50 秒后可重发')
  await tap('返回')
  await askFor(RENTER)
  expect(text()).toContain('如仍未收到请在 50 秒后再重新获取')
  await tap('返回')
  await askFor(STRANGER)
  expect(text()).toContain('您刚刚获取过验证码了，请50秒后再试吧~')
  expect(codesFor()).toEqual([RENTER])
  find('手机号').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  await clock.pass(300)
  expect(codesFor()).toEqual([RENTER, STRANGER])

  popup.close()
  await clock.pass(70_000)
  await popup.open()
  await clock.pass(300)
  await tap('重新发送')
  expect(codesFor()).toEqual([RENTER, STRANGER, STRANGER])
})

test('a code that cannot be sent leaves the number step open', async () => {
  const { backend, askFor, text, codesFor } = await openPopup({ type: 1 })
  await askFor('1380000000')
  expect(text()).toContain('请输入正确的手机号')
  expect(codesFor()).toEqual([])
  backend.answer('GetAccountVerCode', { state: 1002, desc: '今天的短信已用完' })
  await askFor(RENTER)
  expect(text()).toContain('今天的短信已用完')
  await askFor(RENTER)
  expect(codesFor()).toEqual([RENTER, RENTER])
})

test.each([
  ['signs the user out', 1, ''],
  ['is to be bound', 5, RENTER],
] as const)('another number than the own one %s', async (_, type, expected) => {
  const { app, askFor } = await openPopup({ type }, { as: RENTER })
  app.storage.set('sessionid', 'his')
  await askFor(STRANGER)
  const { token, userInfo } = app.$store.state
  expect([!!token, userInfo && userInfo.phoneNumber]).toEqual([!!expected, expected])
  expect(app.storage.get('sessionid')).toBe(expected && 'his')
})

test('while a store reviews the Android build, consent comes first', async () => {
  const { app, askFor, codesFor, tap, clock } = await openPopup({ type: 1 })
  app.$store.commit(types_mu.UPDATEANDROIDCHECKVERSION, true)
  await askFor(RENTER)
  expect(codesFor()).toEqual([])
  await tap('同意并验证')
  await clock.pass(100)
  expect(codesFor()).toEqual([RENTER])
})

test('the contact of the automatic reply can only be changed there', async () => {
  const start = { phoneNumber: STRANGER }
  const { app, text, tap, clock, fill, callback } = await openPopup({ type: 7, setAuto: true }, { as: RENTER }, start)
  await tap('中国')
  expect(text()).toContain('请返回自动回复设置进行修改')
  await tap('获取验证码')
  await clock.pass(300)
  await fill('验证码', '123456')
  expect(callback.mock.calls).toEqual([[{ phoneNumber: STRANGER, verifyCode: '123456', phoneArea: 86 }]])
  expect(app.$store.state.token).not.toBe('')
})
