import type { DutySlot, Weekday, WorkPlanChange, WorkPlans } from '../src/common/api/records/team.ts'
import { perWorld } from './perWorld.ts'
import { HOUR, MINUTE } from './time.ts'
import type { Person, World } from './world.ts'

type Week = Map<Weekday, DutySlot[]>
const WEEKDAYS: Weekday[] = [1, 2, 3, 4, 5, 6, 7]
/** When team members are on duty, by person. Who has no slot at all always is. */
const weeks = perWorld(() => new Map<string, Week>())
const weekOf = (world: World, { id }: Person): Week => weeks(world).get(id) ?? new Map()

export const workPlansOf = (world: World, person: Person): WorkPlans => ({
  noRemind: !!person.offDuty,
  workPlans: [...weekOf(world, person)].map(([dayOfWeek, workTime]) => ({ dayOfWeek, workTime })),
})

export function changeWorkPlan(world: World, person: Person, change: WorkPlanChange) {
  const slots = change.workTime.map(({ startTime, endTime }) => ({ startTime, endTime }))
  const week = new Map(weekOf(world, person))
  for (const day of change.isSetAll ? WEEKDAYS : [change.dayOfWeek]) {
    if (slots.length) week.set(day, slots)
    else week.delete(day)
  }
  weeks(world).set(person.id, week)
  if (change.isSetAll && !slots.length) person.offDuty = false
}

function isOnDutyAt(world: World, person: Person, day: Weekday, time: string) {
  const week = weekOf(world, person)
  if (person.offDuty) return false
  const covers = ({ startTime, endTime }: DutySlot) => startTime <= time && (time < endTime || endTime === '23:59')
  return !week.size || !!week.get(day)?.some(covers)
}
const clock = (minutes: number) => new Date(minutes * MINUTE).toISOString().slice(11, 16)

export function isOnDuty(world: World, person: Person) {
  const now = new Date()
  return isOnDutyAt(world, person, (now.getDay() || 7) as Weekday, clock(now.getHours() * 60 + now.getMinutes()))
}

/** Whether anything is set, and whether there is a time of the week when nobody is on duty. */
export function checkWeek(world: World, people: Person[]) {
  const quarters = Array.from({ length: (24 * HOUR) / (15 * MINUTE) }, (_, quarter) => clock(quarter * 15))
  const isCovered = (day: Weekday, time: string) => people.some((person) => isOnDutyAt(world, person, day, time))
  return {
    noWorkPlan: people.every((person) => !person.offDuty && !weekOf(world, person).size),
    existUnattended: !WEEKDAYS.every((day) => quarters.every((time) => isCovered(day, time))),
  }
}
