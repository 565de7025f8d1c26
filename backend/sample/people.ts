import { DAY, timeOf } from '../time.ts'
import { idOf } from '../ids.ts'
import type { Person } from '../world.ts'

export const TEAM_ID = idOf('team 安居找房')
const letting = { side: 3, coins: 500 } as const

/** The people who can sign in. All others in the world are renters without an account. */
export const people: Partial<Person>[] = [
  { phone: '13800000001', nickName: '李小雨', side: 2, headPortrait: 'uploads/sample/cat.jpg' },
  {
    ...{ phone: '13800000002', nickName: '王建国', ...letting, headPortrait: 'uploads/sample/coffee.jpg' },
    identity: { type: 1, names: [] },
  },
  {
    ...{ phone: '13800000003', nickName: '陈静', ...letting, headPortrait: 'uploads/sample/plant.jpg' },
    ...{ teamId: TEAM_ID, identity: { type: 3, names: ['安居找房'] } },
  },
  {
    ...{ phone: '13800000004', nickName: '周明', ...letting, headPortrait: 'uploads/sample/rocket.jpg' },
    ...{ teamId: TEAM_ID, identity: { type: 3, names: ['安居找房'] }, offDuty: true },
  },
  { phone: '13800000005', nickName: '赵新' },
  {
    ...{ phone: '07123456789', country: 20, nickName: 'Emma Clarke', side: 3, coins: 20 },
    ...{ headPortrait: 'uploads/sample/stars.jpg', identity: { type: 1, names: [] } },
  },
  { phone: '13800000006', nickName: '孙立', ...letting, identity: { type: 1, names: [] } },
  { phone: '', nickName: '吴桐', side: 2 },
]

export const accountOf = (person: Partial<Person>, index: number): Partial<Person> => ({
  ...{ code: String(80_000_001 + index), password: 'velto123', regDate: timeOf(Date.now() - (90 + index) * DAY) },
  headPortrait: `uploads/sample/avatar-${person.nickName!.codePointAt(0)!.toString(16)}.svg`,
  ...person,
})
