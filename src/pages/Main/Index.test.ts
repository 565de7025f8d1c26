import { describe, expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import { types_mu } from '../../store/index.ts'
import type { LinkArgument } from '../../store/state.ts'

const landlord = '13800000002'

describe('tabs', () => {
  test('a guest sees the feed and the profile; the locked tabs lead to the sign-in page, noted once', async () => {
    const { app, open, tap, backend } = await startApp()
    await open('Index')
    await tap('我的')
    expect(app.$store.state.tabIndex).toBe('Profile')
    const visits = backend.requests('AddPageBrowseHistory').length
    for (let count = 0; count < 2; count++) {
      await tap('我的匹配')
      expect(app.$router.route.name).toBe('Login')
      await app.$router.back()
    }
    expect(app.$store.state.tabIndex).toBe('Profile')
    expect(backend.requests('AddPageBrowseHistory').length).toBeGreaterThan(visits)
  })

  test('a badge follows the hub, up to 999+', async () => {
    const { open, connect, backend, find, clock } = await startApp({ as: landlord })
    await open('Index')
    await clock.pass(50) // the hidden tabs come after the page is drawn
    await connect()
    for (const [count, shown] of [
      [7, '7'],
      [1000, '999+'],
      [0, undefined],
    ] as const) {
      await backend.callHub('UnReadCount', [count])
      expect(find('对话消息').querySelector('.badge')?.textContent).toBe(shown)
    }
  })

  test('every tab comes back where it was left', async () => {
    const { app, open } = await startApp({ as: landlord })
    await open('Index')
    app.$store.commit(types_mu.UPDATESCROLLTOP, { tabIndex: 'ChatList', scrollTop: 120 })
    const moves: unknown[] = []
    app.$router.stack[0]!.scroller.value!.scrollTo = ((to: { top: number }) => void moves.push(to.top)) as never
    for (const tab of ['ChatList', 'Home'] as const) {
      app.$store.commit(types_mu.UPDATETABINDEX, tab)
      await new Promise(process.nextTick)
    }
    expect(moves).toEqual([120, 0])
  })
})

describe('a link that waits', () => {
  const follow = async (link: (userId: string) => LinkArgument, as?: string) => {
    const started = await startApp({ as })
    const { app, open, settled } = started
    await open('Index')
    const { userInfo } = app.$store.state
    app.$store.commit(types_mu.UPDATEARGUMENT, link(userInfo ? userInfo.id : 'nobody'))
    await settled()
    return started
  }
  const session = (userId: string, rest = ''): LinkArgument => ({
    type: 'session',
    path: `/x?login=true&userId=${userId}&sessionId=S1${rest}`,
  })

  test.each([
    ['', 0, 3],
    ['&index=1', 1, 2],
  ])('a conversation%s opens on its side', async (rest, index, role) => {
    const { app } = await follow((userId) => session(userId, rest), landlord)
    expect(app.$router.route).toMatchObject({ name: 'Chat', query: { id: 'S1', index } })
    expect(app.$store.state).toMatchObject({ role, tabIndex: 'ChatList', argument: { path: '' } })
  })
  test('that of another account is refused and dropped', async () => {
    const { app, text } = await follow(() => session('somebody else'), landlord)
    expect(text()).toContain('当前登录的帐号不一致')
    expect(app.$store.state.argument.path).toBe('')
  })
  test('it waits for a guest to sign in', async () => {
    const { app, text } = await follow(() => session('somebody'))
    expect(text()).toContain('请先进行登录')
    expect(app.$store.state.argument.path).not.toBe('')
  })
  test.each([
    ['Index', 2, 'Home', 'Index'],
    ['Index', 3, 'Match', 'Index'],
    ['HouseList', 3, 'Profile', 'HouseList'],
    ['Login', 2, 'Home', 'Index'],
  ])('a payment of %s (%i) goes on in the tab %s of %s', async (pathName, orderType, tab, page) => {
    const { app } = await follow(
      (userId) => ({
        type: 'payment',
        path: `/x?login=true&userId=${userId}&pathName=${pathName}&orderType=${orderType}`,
      }),
      landlord,
    )
    expect(app.$store.state.tabIndex).toBe(tab)
    expect(app.$router.route.name).toBe(page)
  })
})
