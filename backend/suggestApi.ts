import type { Pager } from '../src/common/api/records/common.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { REFUSED_WORD } from './hubMethods.ts'
import { pageOf } from './paging.ts'
import { perWorld } from './perWorld.ts'
import { createFeedback, type Feedback } from './sample/records.ts'
import { now } from './time.ts'
import type { Person, World } from './world.ts'

/** The newest first. */
const feedback = perWorld(createFeedback)

export const suggestApi = (world: World) => {
  const ownPage = (user: Person, pager: Pager, isDeleted: boolean) => {
    const own = feedback(world).filter(({ ownerId, delTime }) => ownerId === user.id && !!delTime === isDeleted)
    const { result, total } = pageOf(own, pager)
    return {
      result: result.map(({ id, type, content, addTime, delTime }) => ({ id, type, content, addTime, delTime })),
      total,
    }
  }
  return answers({
    AddSuggest({ data: { type, content }, user }) {
      if (content.includes(REFUSED_WORD)) refuse(1002, '内容包含违禁词，请修改后再提交')
      const record: Feedback = {
        id: String(20_270_101 + feedback(world).length),
        ownerId: user.id,
        type,
        content,
        addTime: now(),
      }
      feedback(world).unshift(record)
      return { id: record.id, addTime: record.addTime }
    },
    GetSuggests: ({ data: pager, user }) => ownPage(user, pager, false),
    GetRemovedSuggests: ({ data: pager, user }) => ownPage(user, pager, true),
    RemoveSuggest({ args: [id], user }) {
      const record = feedback(world).find((one) => one.id === id && one.ownerId === user.id && !one.delTime)
      ;(record ?? refuse(400, '记录不存在或已被删除')).delTime = now()
    },
  })
}
