import { rentersFor, requestOf } from './acts/matching.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { markRequest } from './matches.ts'
import { createOrder } from './orders.ts'
import type { Person, World } from './world.ts'

const RENTERS = 5
const PRICE = 9.9

/** Paid expanded matching. */
export const promptlyApi = (world: World) => {
  const ordersOf = ({ id }: Person) => world.orders.filter(({ type, personId }) => type === 3 && personId === id)

  /** People from other districts who could live in the newest house. */
  function pushRenters(user: Person) {
    const house = world.housesOf(user).at(-1)
    if (!house) return []
    const renters = rentersFor(world, house, RENTERS)
    for (const renter of renters) markRequest(world, 'promptly', user, requestOf(world, renter).id)
    return renters.map(({ id }) => id)
  }
  return answers({
    CreatePromptlyOrder({ user }) {
      const usedPromptly = ordersOf(user).some(({ paid }) => paid)
      if (!world.housesOf(user).length) return { result: false, code: '', price: 0, renterCount: 0, usedPromptly }
      const order = createOrder(world, user, { type: 3, price: PRICE })
      order.onPaid = () => void (order.renterIds = pushRenters(user))
      return { result: true, code: order.code, price: PRICE, renterCount: RENTERS, usedPromptly }
    },
    GetPromptlyOrderDetail({ data: { orderCode }, user }) {
      const { code, price } = ordersOf(user).find((order) => order.code === orderCode) ?? refuse(400, '订单不存在')
      return { code, price, renterCount: RENTERS }
    },
  })
}
