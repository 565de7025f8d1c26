import { h } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import { pages } from '@/pages'
import { types_mu } from '@/store'
import type { UserInfo } from '@/common/api/records/user'
import { catchMixin } from './catchMixin'
import { rememberAccount } from './forcedSignOut'

/** Two calls fail at once, because the server has ended the session of the person on this page. */
async function endSession(page: string) {
  const app = await startApp({ as: '13800000002' })
  const view = {
    setup() {
      const { openError } = catchMixin()
      const fail = () => openError({ type: 'forceExitTip', desc: '已在别处登录' })
      return () => h(VeltoPage, () => h('button', { onClick: () => [fail(), fail()] }, '出错'))
    },
  }
  await app.mount(view, { page })
  await app.tap('出错')
  return app
}

test.each([
  { button: '点此前往重新登录', page: 'Links', lands: 'Login' },
  { button: '我知道了', page: 'Links', lands: 'Index' },
  { button: '我知道了', page: 'Index', lands: 'Index' },
])('on $page the user stays signed in until "$button" is tapped', async ({ button, page, lands }) => {
  const { app, tap, text, clock } = await endSession(page)
  expect(text().split('已在别处登录')).toHaveLength(2)
  expect(app.$store.state).toMatchObject({ forceExit: true, token: expect.any(String) as string })
  expect(app.storage.get('Forceout')).toBe(true)
  expect(app.storage.get('loginRecord')).toMatchObject({ phoneNumber: '13800000002', showQuick: false })

  await tap(button)
  await clock.pass(300)
  expect(app.$router.stack.map(({ name }) => name)).toEqual([lands])
  expect(app.$store.state).toMatchObject({ forceExit: false, token: '', tabIndex: 'Home' })
  expect(text()).not.toContain('已在别处登录')
})

test('a sign-in page that does not come keeps nobody on a page of the account', async () => {
  const { app, clock, phone, tap } = await endSession('Links')
  const missing = vi
    .spyOn(
      pages.find(({ name }) => name === 'Login')!,
      'view',
    )
    .mockRejectedValue(new Error('404'))
  onTestFinished(() => missing.mockRestore())
  phone.answer('dialog', false)
  await tap('点此前往重新登录')
  await clock.pass(300)
  expect(app.$router.stack.map(({ name }) => name)).toEqual(['Index'])
  expect(app.$store.state).toMatchObject({ forceExit: false, token: '', tabIndex: 'Home' })
})

test('a page that closes by itself takes no question with it', async () => {
  const { app, settled, tap, text } = await endSession('Links')
  await Promise.all([app.$router.replace('Privacy'), settled()])
  expect(text().split('已在别处登录')).toHaveLength(2)
  await tap('点此前往重新登录')
  expect([app.$router.route.name, app.$store.state.token]).toEqual(['Login', ''])
})

test.each([
  ['1008 of a call that shows no failure', {}, { state: 1008, desc: '已在别处登录' }, '已在别处登录'],
  ['401 of a later call, when nobody has heard of it', { Forceout: true }, { status: 401 }, 'token失效'],
])('%s opens the dialog', async (_, storage, answer, says) => {
  const { app, backend, open, settled, tap, text } = await startApp({ as: '13800000002', storage })
  await open('About')
  backend.answer('GetMatchedTenantCount', answer)
  await app.root.countMatches().catch(() => {})
  await settled()
  expect(text()).toContain(says)
  await tap('点此前往重新登录')
  expect([app.$router.route.name, app.$store.state.token]).toEqual(['Login', ''])
})

test.each([
  {
    user: { phoneNumber: '138', hasPwd: true },
    quick: true,
    kept: { phoneNumber: '138', hasPwd: true, showQuick: false },
  },
  {
    user: { phoneNumber: '138', hasPwd: false },
    quick: true,
    kept: { phoneNumber: '138', hasPwd: false, showQuick: true },
  },
  {
    user: { phoneNumber: '138', hasPwd: false },
    quick: false,
    kept: { phoneNumber: '138', hasPwd: false, showQuick: false },
  },
  { user: { code: '8001', hasPwd: true }, quick: true, kept: { phoneNumber: '8001', hasPwd: true, showQuick: false } },
  { user: { code: '8001', hasPwd: false }, quick: true, kept: '' },
  { user: '' as const, quick: true, kept: 'as before' },
])('the sign-in page is told $kept of $user', async ({ user, quick, kept }) => {
  const before = { phoneNumber: 'as before', hasPwd: true, showQuick: false }
  const { app } = await startApp()
  app.$store.commit(types_mu.UPDATEUSERINFO, user as UserInfo | '')
  app.storage.set('loginRecord', before)
  rememberAccount(app, quick)
  expect(app.storage.get('loginRecord')).toEqual(kept === 'as before' ? before : kept)
})
