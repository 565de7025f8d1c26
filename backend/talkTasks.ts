import type { ChatMessageType, SessionInfo } from '../src/common/api/records/chat.ts'
import { addRemark, type Session } from './chats.ts'
import { enterCoins, tellConfig } from './coins.ts'
import { perWorld } from './perWorld.ts'
import type { Person, World } from './world.ts'

const tasks = [
  { type: 11, name: '发送语音', coins: 5, id: 'voice', icon: 'uploads/sample/task-voice.svg', optKey: 'sendvoice' },
  { type: 4, name: '发送房源', coins: 10, id: 'house', icon: 'uploads/sample/task-house.svg', optKey: 'othersend' },
]
/** The tasks that are done, by conversation. */
const done = perWorld(() => new Map<string, Set<string>>())
const doneIn = (world: World, { id }: Session) => done(world).get(id) ?? new Set()

/** What the letting side can still earn in a conversation. */
export const tasksIn = (world: World, session: Session): SessionInfo['vbTasks'] =>
  tasks
    .filter(({ id }) => !doneIn(world, session).has(id))
    .map(({ id, icon, name, coins, optKey }) => ({ id, icon, intro: `${name} +${coins}维币`, optKey }))

/** Who has paid less for the contact earns nothing in it. */
export const waiveTasks = (world: World, { id }: Session) =>
  void done(world).set(id, new Set(tasks.map((task) => task.id)))

/** Somebody has sent such a message; it may be what a task asks for. */
export function completeTask(world: World, session: Session, user: Person, type: ChatMessageType) {
  const task = tasks.find((one) => one.type === type)
  const before = doneIn(world, session)
  if (!task || user.id !== session.landlordId || before.has(task.id)) return
  const { id, name, coins } = task
  done(world).set(session.id, new Set([...before, id]))
  enterCoins(world, user, { type: 'task', amount: coins, description: `完成任务：${name}`, sourceId: session.id })
  tellConfig(world, user)
  world.callHub(user.id, { target: 'ChatTaskComplete', arguments: [{ sessionId: session.id, taskId: id }] })
  const reward = `<span style="color: #facf34">+${coins} 维币</span>`
  const content = `恭喜完成任务【${name}】，${reward}<br/>已到账，点此查看更多任务 >>`
  const remark = addRemark(session, user, { type: 'vbTaskComplete', content })
  world.callHub(user.id, { target: 'NewConfirmByRecord', arguments: [remark] })
}
