import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { findSession } from './chats.ts'
import { payOrder } from './orders.ts'
import { perWorld } from './perWorld.ts'
import type { Person, World } from './world.ts'

/** Apple's transactions that have paid for something. */
const transactions = perWorld(() => new Set<string>())

export const paymentApi = (world: World) => {
  const orderOf = (code: string, user: Person) =>
    world.orders.find((order) => order.code === code && order.personId === user.id) ?? refuse(400, '订单不存在')

  return answers({
    // The payment service finds the order by these and reports to '/dev/pay'.
    PaymentOrder({ data: { orderCode, paymentWay }, user }) {
      const { code, price, paid } = orderOf(orderCode, user)
      if (paid) return refuse(400, '订单已支付')
      if (paymentWay > 3) return `out_trade_no=${code}&total_amount=${price}`
      const timestamp = String(Math.floor(Date.now() / 1000))
      const [appId, partnerId, nonceStr, sign] = ['wx-development', '1000000001', code.slice(-8), 'D'.repeat(32)]
      return { appId, partnerId, nonceStr, sign, timestamp, package: 'Sign=WXPay', prepayId: code }
    },
    QueryOrder: ({ data: { orderCode }, user }) => orderOf(orderCode, user).paid,
    CheckCashPledgeSessionExistv2({ data: { orderCode }, user }) {
      const { paid, sessionId } = orderOf(orderCode, user)
      return { payResultCompleted: paid, existSession: !!findSession(world, sessionId) }
    },
    /** The app may ask again when it has not heard the answer. */
    IAPVerifyReceipt({ data: { code, paySuccess, transactionReceipt, transactionIdentifier = '' }, user }) {
      const order = orderOf(code, user)
      if (!paySuccess || !transactionReceipt) return false
      if (transactions(world).has(transactionIdentifier)) return order.paid
      transactions(world).add(transactionIdentifier)
      return payOrder(world, code)
    },
  })
}
