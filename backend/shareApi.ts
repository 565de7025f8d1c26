import { randomUUID } from 'node:crypto'
import { answers } from './answers.ts'
import { requestCard } from './cards.ts'
import { openRequest } from './contacts.ts'
import type { World } from './world.ts'

export const shareApi = (world: World) =>
  answers({
    GetTenancyShareInfo({ args: [id] }) {
      const { city, user, rentTypeDescs, tenancyBudgetDescs } = requestCard(world, openRequest(world, id))
      const wish = `${rentTypeDescs.rentTypeStr}${rentTypeDescs.roomStr}`.trim()
      return {
        title: `${user.nickName}在${city}找房`,
        desc: `${wish}，预算${tenancyBudgetDescs}`,
        imgUrl: user.headPortrait,
      }
    },
    TenancyShare: ({ data: { tenancyId } }) => `${openRequest(world, tenancyId).id}-${randomUUID().slice(0, 8)}`,
  })
