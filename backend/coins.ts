import type { DateTime } from '../src/common/api/records/common.ts'
import { perWorld } from './perWorld.ts'
import { now } from './time.ts'
import type { Person, World } from './world.ts'

/** One earning or spending. A balance is the sum of its owner's entries. */
export interface CoinEntry {
  /** A person, or a team. */
  ownerId: string
  /** Who caused it. */
  personId: string
  type: 'contact' | 'promptlyOrder' | 'contactCountChange' | 'task' | 'recharge' | 'other'
  /** Below 0: spent. */
  amount: number
  /** What it was for, as the ledger tells it. */
  description: string
  /** What it belongs to: the conversation of a contact, the code of an order, a task. */
  sourceId: string
  addTime: DateTime
}
const coinEntries = perWorld((): CoinEntry[] => [])

/** Members buy, earn and spend the coins of their team. What they had before is still their own. */
export const purseOf = ({ id, teamId }: Person) => teamId ?? id
/** The newest last. */
export const entriesOf = (world: World, ownerId: string) =>
  coinEntries(world)
    .filter((entry) => entry.ownerId === ownerId)
    .sort((one, other) => one.addTime.localeCompare(other.addTime))
export const balanceOf = (world: World, ownerId: string) =>
  entriesOf(world, ownerId).reduce((sum, { amount }) => sum + amount, 0)
/** What somebody can pay with. */
export const coinsOf = (world: World, person: Person) => balanceOf(world, purseOf(person))

/** Enters what somebody has earned or, with an `amount` below 0, spent. */
export function enterCoins(
  world: World,
  person: Person,
  entry: Pick<CoinEntry, 'type' | 'amount' | 'description'> & Partial<CoinEntry>,
) {
  coinEntries(world).push({ ownerId: purseOf(person), personId: person.id, sourceId: '', addTime: now(), ...entry })
}

/** All who pay from one purse see what is in it now, and how renters are contacted from it. */
export function tellConfig(world: World, person: Person) {
  for (const { id } of world.people.filter((one) => purseOf(one) === purseOf(person)))
    world.callHub(id, { target: 'RefreshConfig', arguments: [] })
}
