import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import { hearServerCalls } from '@/app/hubCalls'

vi.mock('@/pages/Main/Index.vue', () => ({ __esModule: true, default: { render: () => 'Index' } }))

const LANDLORD = '13800000002'
async function openMissions(as = LANDLORD, storage = {}) {
  const started = await startApp({ as, storage })
  const { app, open, clock, settled, root } = started
  await open('Index', { tabIndex: 'Profile' })
  await open('Mission', { from: 'Index' })
  return {
    ...started,
    /** Taps the button of a task. */
    async follow(title: string) {
      const row = [...root.querySelectorAll('article')].find(({ textContent }) => textContent.includes(title))!
      row.querySelector<HTMLElement>('.deed > .button')!.click()
      await clock.pass(200)
      await settled()
    },
    where: () => app.$router.stack.map(({ name }) => name).join(' '),
  }
}

test('all tasks come first, and each category has its own', async () => {
  const { tap, text, root } = await openMissions()
  expect(text()).toMatch(/全部6个任务推荐任务2个任务每日任务2个任务新手任务2个任务/)
  await tap('新手任务2个任务')
  expect([...root.querySelectorAll('article h2')].map((title) => title.textContent)).toEqual([
    '关注公众号',
    '通过企业认证',
  ])
})

test.each([
  ['联系匹配的租客', 'Index', 'Match'],
  ['随心所欲', 'Index', 'Match'],
  ['查看系统助手', 'Index Mission AiHelper', 'Profile'],
  ['通过企业认证', 'Index Certification', 'Profile'],
])('%s leads to %s', async (title, pages, tab) => {
  const { app, follow, where } = await openMissions()
  await follow(title)
  expect([where(), app.$store.state.tabIndex]).toEqual([pages, tab])
  const { query } = app.$router.stack[0]!
  expect(query.forceUpdateMatcheList).toBe(tab === 'Match' ? 2 : undefined)
  if (title === '随心所欲') expect(app.storage.get('autoContact_task')).toBe(15)
})

test('a task that needs a house leads to house entry, once the letting identity is set', async () => {
  const { follow, text, tap, where, backend } = await openMissions('13800000007')
  backend.answer('GetAutoContactOptions', { data: { isOpen: false } })
  await follow('随心所欲')
  expect(text()).toContain('有正在匹配的房源才能完成此任务喔 !请先前往录入房源。')
  await tap('简易录入')
  expect(where()).toBe('Index Mission EasyLease')
})

test('an invitation is promised to the clipboard within the tap, and another one takes its place', async () => {
  const { app, follow, text, tap, phone, backend, clock } = await openMissions()
  const write = vi.spyOn(phone.clipboard, 'write')
  backend.answer('GetUserShareInfo', { delay: 1000 })
  await follow('邀请萌新')
  expect([write.mock.calls.length, text().includes('邀请语已复制')]).toEqual([1, false])
  await clock.pass(1000)
  const { code } = app.$store.state.userInfo as { code: string }
  const link = `velto.example/invite/${code}`
  expect(await phone.clipboard.read()).toBe(`懒人租房神器，等着租客来找您！ ${link}`)
  await tap('刷新邀请语')
  const renewed = `租房不用到处找，房东主动联系您！ ${link}`
  expect([await phone.clipboard.read(), text().includes(renewed)]).toEqual([renewed, true])
  expect(text()).toMatch(/邀请语已复制.*复制成功/)
  await clock.pass(1000)
  await tap('前往粘贴分享出去')
  await tap('朋友圈')
  const [, , content] = phone.calls.find(([name]) => name === 'share.to')!
  expect(content).toMatchObject({ href: `https://${link}` })
})

test('what the phone has not copied is shown, and nowhere said to be copied', async () => {
  const { follow, text, tap, phone, clock } = await openMissions()
  vi.spyOn(phone.clipboard, 'write').mockRejectedValue(new Error('NotAllowedError'))
  phone.answer('openApp', 'missing')
  await follow('关注公众号')
  expect(text()).toContain('请关注公众号【维途生活】')
  await tap('取消')
  await clock.pass(1000)
  await follow('邀请萌新')
  await tap('刷新邀请语')
  expect(text()).toContain('租房不用到处找，房东主动联系您！')
  await clock.pass(1000)
  await tap('前往粘贴分享出去')
  await tap('QQ')
  expect(text()).not.toMatch(/复制/)
})

test('a task that gets done brings its coins at once', async () => {
  const { backend, connect, text } = await openMissions()
  await connect()
  await backend.act('王建国', 'completeMission', { mission: '关注公众号' })
  expect(text()).toMatch(/剩余维币600.*已获得任务奖励100 维币/)
  expect(text()).toMatch(/第一时间收到匹配通知\s*已完成/)
})

test('who is put out of his team sees his own coins', async () => {
  const { app, backend, connect, clock, settled, text } = await openMissions('13800000004')
  hearServerCalls(app)
  await connect()
  expect(text()).toContain('团队剩余维币500')
  const [boss, member] = ['陈静', '周明'].map((name) => backend.world.people.find(({ nickName }) => nickName === name)!)
  const data = { orginUserId: member!.id, targetUserId: boss!.id }
  await backend.act('陈静', 'call', { endpoint: 'RemoveUserFromTeam', data })
  await clock.pass(300)
  await settled()
  expect(text()).toContain('任务中心剩余维币0')
})
