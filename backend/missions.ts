import type { Missions } from '../src/common/api/records/coin.ts'
import { refuse } from './answer.ts'
import { enterCoins, entriesOf, purseOf } from './coins.ts'
import { perWorld } from './perWorld.ts'
import { missions } from './sample/missions.ts'
import type { Person, World } from './world.ts'

/** What was done: '<person> <mission>'. */
const done = perWorld(() => new Set<string>())
const keyOf = (person: Person, id: string) => `${person.id} ${id}`
export const isMissionDone = (world: World, person: Person, id: string) => done(world).has(keyOf(person, id))

/** The task centre, as somebody sees it. */
export function missionsFor(world: World, person: Person): Missions {
  const tasks = missions.map(({ id, category, doneText = '已完成', isEndless, ...mission }) => {
    const isComplete = !isEndless && (isMissionDone(world, person, id) || (id === 'certificate' && !!person.teamId))
    const btnText = isComplete ? doneText : mission.btnText
    return { category, task: { ...mission, isComplete, canComplete: !isComplete, btnText } }
  })
  const earned = entriesOf(world, purseOf(person)).filter(({ type }) => type === 'task')
  return {
    reward: earned.reduce((sum, { amount }) => sum + amount, 0),
    data: [...new Set(tasks.map(({ category }) => category))].map((key) => ({
      key,
      value: tasks.filter(({ category }) => category === key).map(({ task }) => task),
    })),
  }
}

/** Somebody has done what a task asks for: the coins come, once. */
export function completeMission(world: World, person: Person, name: string) {
  const mission = missions.find(({ id, title }) => id === name || title === name) ?? refuse(400, `No task ${name}`)
  const { id, icon, title, taskDesc, rewardVb, isEndless } = mission
  if (!isEndless && isMissionDone(world, person, id)) return
  done(world).add(keyOf(person, id))
  enterCoins(world, person, { type: 'task', amount: rewardVb, description: `完成任务：${title}` })
  const reward = { icon, title: `完成任务：${title}`, remark: taskDesc, rewardVb, soundType: 'normalNotice' } as const
  world.callHub(person.id, { target: 'InAppVbReward', arguments: [reward] })
  world.callHub(person.id, { target: 'RefreshConfig', arguments: [] })
}
