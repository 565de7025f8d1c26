import { expect, test } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import type { WorkPlanChange } from '@/common/api/records/team'
import { overlap, shownSlot, slotAt } from './dutySlots'

const slot = (startTime: string, endTime: string) => ({ startTime, endTime })

test('slots that only touch do not overlap, and the last quarter-hour can only end with the day', () => {
  expect(overlap(slot('09:00', '12:00'), slot('12:00', '18:00'))).toBe(false)
  expect(overlap(slot('09:00', '12:00'), slot('11:45', '13:00'))).toBe(true)
  expect(overlap(slot('22:00', '23:59'), slot('23:45', '23:59'))).toBe(true)
  expect(slotAt(95, 0)).toEqual({ startTime: '23:45', endTime: '23:59', endTimeShow: '不指定', index: [95, 0] })
  expect(shownSlot(slot('09:00', '12:00'))).toMatchObject({ endTimeShow: '12:00', index: [36, 12] })
})

async function openDuties() {
  const app = await startApp({ as: '13800000003' })
  await app.open('MyTeam')
  const { tap, clock, settled, backend } = app
  const sleep = async (ms = 500) => {
    await clock.pass(ms)
    await settled()
  }
  async function step(label: string) {
    await tap(label)
    await sleep()
  }
  return {
    ...app,
    sleep,
    step,
    changes: () => backend.requests('SetTeamWorkPlans').map(({ body }) => body as WorkPlanChange),
    /** What the eight cells say. */
    week: () =>
      [...document.querySelectorAll('.week > button')].map((cell) => cell.getAttribute('aria-pressed') === 'true'),
    async addSlot(start: string) {
      await step('添加时间段')
      const times = [...document.querySelectorAll<HTMLElement>('[role="option"]')]
      times.find((time) => time.textContent.trim() === start)!.click() // the first wheel
      await sleep()
      await step('完成')
    },
  }
}
const [NONE, ALL] = [Array(7).fill(false), Array(7).fill(true)]

test('a new day is saved when it is left, and can be applied to all days', async () => {
  const { step, addSlot, changes, week, text } = await openDuties()
  await step('黄志强成员')
  expect(week()).toEqual([...NONE, false])
  await step('周一')
  await step('返回')
  expect(changes()).toEqual([])
  await step('周一')
  await addSlot('14:30')
  await addSlot('15:00')
  expect(text()).toContain('时间范围有冲突')
  await step('返回')
  const workTime = [{ startTime: '14:30', endTime: '23:59', endTimeShow: '不指定', index: [58, 0] }]
  expect(changes()).toEqual([expect.objectContaining({ isSetAll: false, dayOfWeek: 1, workTime })])
  await step('确定')
  expect([week(), changes()[1]]).toEqual([[...ALL, false], expect.objectContaining({ isSetAll: true, workTime })])
  await step('周二')
  await step('删除时间段')
  await step('确定')
  await step('返回')
  expect([week()[1], week()[2], changes().length]).toEqual([false, true, 3])
})

test('what the server refuses does not look as if it had worked', async () => {
  const { backend, step, addSlot, week, text } = await openDuties()
  const refuseNext = (path: 'SetTeamWorkPlans' | 'SetTeamNoRemind') =>
    backend.answer(path, { state: 1002, desc: '服务器繁忙' })
  await step('周明成员') // who is off duty
  await step('周一')
  await addSlot('09:00')
  refuseNext('SetTeamWorkPlans')
  await step('返回')
  expect(text()).toContain('服务器繁忙')
  expect(week()[0]).toBe(false)
  await step('返回')
  await step('取消')
  expect(week()).toEqual([true, ...NONE.slice(1), true])

  refuseNext('SetTeamWorkPlans')
  await step('重置')
  await step('确定')
  expect(week()).toEqual([true, ...NONE.slice(1), true])
  refuseNext('SetTeamNoRemind')
  await step('暂不值班')
  expect(week()[7]).toBe(true)
  await step('重置')
  await step('确定')
  expect(week()).toEqual([...NONE, false])
})

test('the times of a member who leaves meanwhile are closed: they could be neither saved nor left', async () => {
  const { backend, connect, step, addSlot, sleep, text } = await openDuties()
  await connect()
  const idOf = (name: string) => backend.world.people.find(({ nickName }) => nickName === name)!.id
  await step('黄志强成员')
  await step('周一')
  await addSlot('09:00')
  const data = { orginUserId: idOf('黄志强'), targetUserId: idOf('周明') }
  await backend.act('黄志强', 'call', { endpoint: 'RemoveUserFromTeam', data })
  await sleep()
  expect(text()).not.toContain('( 黄志强 )')
})

test('of two members tapped in a row, the last one is shown with his own times', async () => {
  const { app, backend, find, sleep, week, text } = await openDuties()
  const [first, second] = ['周明成员', '黄志强成员'].map((name) => find(name))
  backend.answer('ShowTeamWorkPlans', { delay: 500 })
  first!.click()
  second!.click()
  await sleep(1000)
  expect(text()).toContain('( 黄志强 )')
  expect([week(), app.$router.route.name]).toEqual([[...NONE, false], 'MyTeam'])
})
