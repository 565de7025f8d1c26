import { createHouse } from '../sample/houses.ts'
import { MINUTE, timeOf } from '../time.ts'
import type { Person, World } from '../world.ts'
import { many } from './deeds.ts'

export const houseDeeds = {
  /** Lets so many more houses, in all districts of a city. */
  addHouses(world: World, user: Person, { count, city = '深圳市' }: { count: number; city?: string }) {
    const begin = world.houses.length
    const houses = many(count, (n) => {
      const room = n % 4
      const rent = 1500 + room * 1400 + (n % 7) * 100
      const house = createHouse(user.id, [city, n, room, rent, ['bedroom', 'living-room']], begin + n)
      return { ...house, addTime: timeOf(Date.now() - n * 40 * MINUTE) } // some of them entered today
    })
    world.houses.push(...houses)
    user.hadHouse = true
    return houses.map(({ id }) => id)
  },
}
