import type {
  CoinFlowPage,
  CoinFlowPager,
  CoinFlowRecord,
  FlowCategory,
  NewCoinOrder,
  PromptlyTenant,
} from '../src/common/api/records/coin.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { entriesOf, type CoinEntry } from './coins.ts'
import { contactCounts } from './contactCounts.ts'
import { isMissionDone, missionsFor } from './missions.ts'
import { createOrder } from './orders.ts'
import { pageOf } from './paging.ts'
import { goods, NO_BONUS, promotion, schemes } from './sample/shop.ts'
import type { Person, World } from './world.ts'

const categories: Record<CoinEntry['type'], FlowCategory> = {
  contact: 1,
  promptlyOrder: 1,
  task: 2,
  recharge: 3,
  contactCountChange: 4,
  other: 4,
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

/** In an address everything is text. */
type Wanted = { [Field in keyof NewCoinOrder]: `${NonNullable<NewCoinOrder[Field]>}` }
function orderCoins(world: World, user: Person, { typeId, activityOptionId }: Wanted) {
  const { price, amount, givingAmount } = schemes.find(({ id }) => id === typeId)!
  const coins = Number(activityOptionId) === NO_BONUS ? amount - givingAmount : amount
  return createOrder(world, user, { type: 1, price, coins }).code
}
function orderGoods(world: World, user: Person, { typeId, ...wanted }: Wanted) {
  const { price } = goods.find(({ id }) => id === typeId) ?? refuse(400, '套餐不存在')
  const { receiver, receiverPhone, receiverAddress } = wanted
  if (!receiver || !receiverPhone || !receiverAddress) return refuse(400, '请填写收货地址')
  const isTaken = world.orders.some((order) => order.paid && order.personId === user.id && order.goodsId === typeId)
  if (isTaken) refuse(400, '每位用户限量购买一份')
  const delivery = { receiver, receiverPhone, receiverAddress }
  return createOrder(world, user, { type: 1, price, goodsId: typeId, delivery }).code
}

/** What the user sees of a renter whom expanded matching has brought. Only the team's administrator reads everything. */
function broughtRenter(world: World, user: Person, renterId: string): PromptlyTenant {
  const { id, code, headPortrait, nickName: nickname } = world.personById(renterId)!
  const team = world.people.filter((one) => one === user || (!!one.teamId && one.teamId === user.teamId))
  const session = world.sessions.find((one) => one.renterId === id && team.some((mate) => mate.id === one.landlordId))
  const isOwn = session?.landlordId === user.id
  const isBoss = !!session && !isOwn && world.teamOf(user)?.bossId === user.id
  const canOpenSession = isOwn || isBoss
  const canOpenSessionMsg = session && !canOpenSession ? '已有其他同事在跟进' : undefined
  return { id, code, headPortrait, nickname, sessionId: session?.id, canOpenSession, canOpenSessionMsg, isBoss }
}

export const coinApi = (world: World) =>
  answers({
    GetVbTypeList: () => ({
      vbRechargeTypes: schemes,
      productTypes: goods,
      activeStatus: true,
      active: promotion,
    }),
    CreateVbOrder: ({ data, user }) =>
      schemes.some(({ id }) => id === data.typeId) ? orderCoins(world, user, data) : orderGoods(world, user, data),
    GetVbRecharOrder({ data: { orderCode }, user }) {
      const isWanted = (code: string, personId: string) => code === orderCode && personId === user.id
      const { code, coins, price } =
        world.orders.find((order) => isWanted(order.code, order.personId)) ?? refuse(400, '订单不存在')
      return { code, price, amount: coins ?? 0 }
    },

    GetUseVbRecord: ({ data, user }) => ledgerFor(world, user, data),
    GetUseVbRecordCounts({ data: { type, pageSize, pageIndex }, user }) {
      const rows = contactCounts(world).filter(({ ownerId }) => ownerId === (type ? user.teamId : user.id))
      const result = rows.slice(pageIndex * pageSize, (pageIndex + 1) * pageSize)
      return { result: result.map(({ record }) => record), total: rows.length }
    },
    GetPromptlyOrderTenants({ data: { orderId }, user }) {
      const renterIds = world.orders.find(({ code }) => code === orderId)?.renterIds ?? []
      return renterIds.map((id) => broughtRenter(world, user, id))
    },

    GetAllMission: ({ user }) => missionsFor(world, user),
    GetMissionStatus: ({ user }) => isMissionDone(world, user, 'autoContact'),
  })
