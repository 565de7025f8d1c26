import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import LeaveCheck from './leave-check.vue'

const QUESTION = '需要保存已填写的资料并离开本页面吗?'

async function openForm(props: { givesWay?: boolean; isChanged?: () => boolean } = {}) {
  const app = await startApp({ as: '13800000001', phone: { platform: 'ios' } })
  const heard = { save: vi.fn(), drop: vi.fn() }
  const listeners = { onSave: heard.save, onDrop: heard.drop }
  await app.open('Setting')
  await app.mount(LeaveCheck, { props: { isChanged: () => true, opens: ['Cityselect'], ...props, ...listeners } })
  const open = () => app.app.$router.stack.map(({ name }) => name).join(' ')
  return { ...app, ...heard, stack: open, router: app.app.$router }
}

test('a filled form asks, keeps or drops its content, and goes where the user was going', async () => {
  const { router, save, drop, stack, tap, text, settled, app, clock } = await openForm()
  expect(await router.back()).toBe(false)
  await settled()
  expect(text()).toContain(QUESTION)
  await tap('好的')
  expect([save.mock.calls.length, drop.mock.calls.length, stack()]).toEqual([1, 0, 'Setting'])
  expect(app.storage.get('TopupOrigin')).toBe('')
  await clock.pass(500)
})

test.each([
  ['stays below a page that was opened from elsewhere', false, 'Setting About CustomerService'],
  ['gives way to it', true, 'Setting CustomerService'],
])('the form %s', async (_, givesWay, expected) => {
  const { router, app, drop, stack, tap, settled } = await openForm({ givesWay })
  expect(await router.push('CustomerService')).toBe(false)
  await settled()
  await tap('不用了')
  expect([drop.mock.calls.length, stack()]).toEqual([1, expected])
  expect(app.storage.get('TopupOrigin')).toBe('AppPush')
})

test('who stays is asked again, and the earlier target is forgotten', async () => {
  const { router, phone, save, stack, tap, text, settled, clock } = await openForm()
  await router.push('CustomerService')
  await settled()
  phone.window.pressBack()
  await clock.pass(500)
  expect([text().includes(QUESTION), save.mock.calls.length, stack()]).toEqual([false, 0, 'Setting About'])
  await router.back()
  await settled()
  await tap('好的')
  expect(stack()).toBe('Setting')
})

test('nothing is asked of an empty form, on the way to its own pages, and where nothing can be held up', async () => {
  const empty = await openForm({ isChanged: () => false })
  expect(await empty.router.back()).toBe(true)

  const { router, app, phone, settled } = await openForm()
  await Promise.all([router.push('Cityselect'), settled()])
  expect(router.route.name).toBe('Cityselect')
  await router.back()
  expect(await router.back()).toBe(false)
  phone.window.pressBack() // on an iPhone, a swipe
  expect(await router.back()).toBe(true)
  await app.$utils.loginOutTo('Index')
  expect(router.route.name).toBe('Index')
})

test('it asks also when a page that it has opened is left for one below both', async () => {
  const { router, stack, tap, text, settled } = await openForm()
  await Promise.all([router.push('Cityselect'), settled()])
  expect(await router.replaceAll('Index')).toBe(false)
  await settled()
  expect([text().includes(QUESTION), stack()]).toEqual([true, 'Setting About'])
  await tap('不用了')
  expect(stack()).toBe('Index')
})

test.each([true, false])('who has answered is asked again only if he has been back on the form: %s', async (isBack) => {
  const { router, tap, settled } = await openForm()
  await Promise.all([router.push('CustomerService'), settled()])
  await tap('好的')
  if (isBack) {
    await Promise.all([router.back(), settled()])
    await Promise.all([router.push('Cityselect'), settled()])
  }
  expect(await router.replaceAll('Index')).toBe(!isBack)
})
