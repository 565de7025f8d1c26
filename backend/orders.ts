import { randomUUID } from 'node:crypto'
import type { OrderType } from '../src/common/api/records/coin.ts'
import { enterCoins } from './coins.ts'
import { beginContact, contactOf, rivalOf } from './contacts.ts'
import type { Person, World } from './world.ts'

export interface Order {
  code: string
  type: OrderType
  personId: string
  price: number
  paid: boolean
  /** Coins that it buys. */
  coins?: number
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
  if (order.type === 1) {
    const { coins = 0 } = order
    enterCoins(world, person, { type: 'recharge', amount: coins, description: `购买${coins}维币`, sourceId: code })
  }
  if (order.type === 2) openPaidContact(world, person, order)
  order.onPaid?.()
  world.callHub(person.id, { target: 'RefreshConfig', arguments: [] })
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
