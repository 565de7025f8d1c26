import { answers } from './answers.ts'
import { sameId } from './ids.ts'
import { pageOf } from './paging.ts'
import { perWorld } from './perWorld.ts'
import { createBlocked } from './sample/records.ts'
import type { World } from './world.ts'

const blocked = perWorld(createBlocked)

/** The people whom the user has blocked. */
export const blackListApi = (world: World) =>
  answers({
    GetBlackList({ data: { pager, keyword }, user }) {
      const rows = blocked(world)
        .filter(({ ownerId }) => ownerId === user.id)
        .map(({ targetId }) => world.personById(targetId)!)
        .filter(({ nickName, code }) => nickName.includes(keyword) || code.includes(keyword))
        .map(({ id: targetUserId, nickName: nickname, code }) => ({ targetUserId, nickname, code }))
      return pageOf(rows, pager)
    },
    DeleteBlackListByUserId({ args: [userId], user }) {
      const all = blocked(world)
      const index = all.findIndex(({ ownerId, targetId }) => ownerId === user.id && sameId(targetId, userId))
      if (index >= 0) all.splice(index, 1)
    },
  })
