import type { CoinFlowPage, CoinFlowPager, CoinFlowRecord, FlowCategory } from '../src/common/api/records/coin.ts'
import { answers } from './answers.ts'
import { entriesOf, type CoinEntry } from './coins.ts'
import { pageOf } from './paging.ts'
import type { Person, World } from './world.ts'

const categories: Record<CoinEntry['type'], FlowCategory> = {
  ...{ contact: 1, promptlyOrder: 1, task: 2, recharge: 3, contactCountChange: 4, other: 4 },
}

/** The ledger of the user or of his team, the newest first, each row with the balance after it. */
function ledgerFor(
  world: World,
  user: Person,
  { searchType, type, needSummary, ...pager }: CoinFlowPager,
): CoinFlowPage {
  let balance = 0
  const rows = entriesOf(world, type && user.teamId ? user.teamId : user.id)
    .map((entry) => ({ ...entry, balance: (balance += entry.amount) }))
    .reverse()
  const countOf = (category: FlowCategory) => rows.filter((row) => categories[row.type] === category).length
  const page = pageOf(rows, pager, (row) => !searchType || categories[row.type] === searchType)
  return {
    pageModelResult: {
      result: page.result.map(({ personId, ownerId, ...row }): CoinFlowRecord => {
        const isOwn = personId === user.id
        const colleague = isOwn || ownerId === user.id ? undefined : world.personById(personId)
        return {
          ...row,
          userId: personId,
          user: colleague && { nickname: colleague.nickName },
          showPromptlyTenants: isOwn || world.teamOf(user)?.bossId === user.id,
        }
      }),
      total: page.total,
    },
    total: page.total,
    summary: needSummary
      ? { all: rows.length, contact: countOf(1), task: countOf(2), recharge: countOf(3), other: countOf(4) }
      : undefined,
  }
}

export const coinApi = (world: World) =>
  answers({
    GetUseVbRecord: ({ data, user }) => ledgerFor(world, user, data),
  })
