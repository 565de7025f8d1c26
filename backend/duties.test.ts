import { expect, test, vi } from 'vitest'
import type { ShownDutySlot } from '../src/common/api/records/team.ts'
import { createBackend } from './backend.ts'
import { changeWorkPlan, checkWeek, isOnDuty } from './duties.ts'

const slot = (startTime: string, endTime: string) => ({ startTime, endTime }) as ShownDutySlot

test('duty times decide when somebody is on duty, and whether the week has gaps', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 4, 12, 0) }) // a Monday
  const world = createBackend().worldOf('')
  const [boss, member] = ['13800000003', '13800000010'].map((phone) => world.personByPhone(phone)!)
  const plan = (isSetAll: boolean, ...workTime: ShownDutySlot[]) =>
    changeWorkPlan(world, member!, { userId: member!.id, dayOfWeek: 1, isSetAll, workTime })
  expect([isOnDuty(world, member!), checkWeek(world, [member!])]).toEqual([
    true,
    { noWorkPlan: true, existUnattended: false },
  ])
  plan(false, slot('09:00', '12:00'))
  expect(isOnDuty(world, member!)).toBe(false)
  expect(checkWeek(world, [member!])).toEqual({ noWorkPlan: false, existUnattended: true })
  expect(checkWeek(world, [boss!, member!])).toEqual({ noWorkPlan: false, existUnattended: false })
  plan(true, slot('12:00', '23:59'), slot('00:00', '12:00'))
  expect([isOnDuty(world, member!), checkWeek(world, [member!]).existUnattended]).toEqual([true, false])
  member!.offDuty = true
  expect(isOnDuty(world, member!)).toBe(false)
  plan(true)
  expect(isOnDuty(world, member!)).toBe(true)
  vi.useRealTimers()
})
