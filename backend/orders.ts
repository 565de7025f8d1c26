import { randomUUID } from 'node:crypto'
import type { OrderType } from '../src/common/api/records/coin.ts'
import { enterCoins, tellConfig } from './coins.ts'
import { contactOf } from './chats.ts'
import { beginContact, rivalOf } from './contacts.ts'
import type { Person, World } from './world.ts'

export interface Order {
  code: string
  type: OrderType
  personId: string
  price: number
  paid: boolean
  /** Coins that it buys; none for goods. */
  coins?: number
  /** Goods, and where they go. */
  goodsId?: string
  delivery?: { receiver: string; receiverPhone: string; receiverAddress: string }
  /** Whom expanded matching has brought. */
  renterIds?: string[]
  /** The contact that a deposit opens. */
  requestId?: string
  sessionId?: string
  /** What else it brings. */
  onPaid?: () => void
}

export function createOrder(
  world: World,
  person: Person,
  order: Pick<Order, 'type' | 'price'> & Partial<Order>,
): Order {
  const code = `V${Date.now()}${String(world.orders.length).padStart(4, '0')}`
  const created = { code, personId: person.id, paid: false, sessionId: order.requestId && randomUUID(), ...order }
  world.orders.push(created)
  return created
}

/** The payment service tells that an order was paid. Once is enough. */
export function payOrder(world: World, code: string) {
  const order = world.orders.find((one) => one.code === code)
  if (!order || order.paid) return !!order
  order.paid = true
  const person = world.personById(order.personId)!
  const { coins } = order
  if (coins)
    enterCoins(world, person, { type: 'recharge', amount: coins, description: `购买${coins}维币`, sourceId: code })
  if (order.type === 2) openPaidContact(world, person, order)
  order.onPaid?.()
  if (order.renterIds) {
    const description = `扩大匹配：获得${order.renterIds.length}位租客推送`
    enterCoins(world, person, { type: 'promptlyOrder', amount: 0, description, sourceId: code })
  }
  tellConfig(world, person)
  return true
}

/** Somebody else may have been faster: then there is no conversation, and the money goes back. */
function openPaidContact(world: World, person: Person, { requestId, sessionId }: Order) {
  const request = world.requestById(requestId)!
  if (request.hurdle?.lostWhilePaying) request.state = 4
  if (request.state !== 1 || rivalOf(world, person, request.ownerId)) return
  person.usedMargin = true
  if (!contactOf(world, person, request.ownerId)) beginContact(world, person, request, sessionId)
}
