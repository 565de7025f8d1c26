import { randomUUID } from 'node:crypto'
import type { DateTime } from '../src/common/api/records/common.ts'
import { sameId } from './ids.ts'
import { perWorld } from './perWorld.ts'
import { now } from './time.ts'
import type { House, Person, World } from './world.ts'

/** A house as it was before somebody removed or edited it. */
export interface HouseRecord {
  id: string
  house: House
  isRemoved: boolean
  deleterId: string
  delTime: DateTime
}
/** The newest first. */
export const houseRecords = perWorld((): HouseRecord[] => [])

export function keepRecord(world: World, user: Person, house: House, isRemoved: boolean) {
  const record = { id: randomUUID(), house: structuredClone(house), isRemoved, deleterId: user.id, delTime: now() }
  houseRecords(world).unshift(record)
}

/** A house by its own id or by that of a record: both can be entered again. */
export const findHouse = (world: World, id: string): House | undefined =>
  world.houses.find((house) => sameId(house.id, id)) ??
  houseRecords(world).find((record) => sameId(record.id, id))?.house
