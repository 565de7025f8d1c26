import { expect, test } from 'vitest'
import { deeds } from './acts.ts'
import { answers, hubAnswers } from './answers.ts'
import { requestCard } from './cards.ts'
import { areas } from './handlers.ts'
import { createWorld } from './world.ts'

const world = createWorld(() => 0)

test('no endpoint is answered twice, and no two deeds have one name', () => {
  const names = areas.flatMap((area) => Object.keys(area(world)))
  expect(names.filter((name, index) => names.indexOf(name) !== index)).toEqual([])
  const files = import.meta.glob<Record<string, object>>('./acts/*.ts', { eager: true })
  const tables = Object.values(files).flatMap((file) => Object.entries(file).filter(([name]) => /Deeds$/.test(name)))
  expect(tables.flatMap(([, table]) => Object.keys(table)).sort()).toEqual(Object.keys(deeds).sort())
})

/** The compiler does this test: each of these has to be an error. */
export const refused = () => {
  const price = { balance: 1, price: 2, priceNoTask: 3 }
  const card = requestCard(world, world.requests[0]!)
  const newMsg = { content: '', addTime: '', isOwnerSend: true }
  answers({ GetPrice: () => price, GetRentalDetailById: () => card })

  // @ts-expect-error an invented field
  answers({ GetPrice: () => ({ balance: 1, price: 2, priceNoTask: 3, prize: 4 }) })
  // @ts-expect-error one behind a spread
  answers({ GetPrice: ({ user }) => ({ ...price, owner: user.id }) })
  // @ts-expect-error a misspelt name of a field that may be missing
  answers({ GetSystemConfig: () => ({ maxCanShowTenantNumHousesCount: 20 }) })
  // @ts-expect-error in one of several answers
  answers({ GetSystemConfig: ({ user }) => (user.phone ? { maxCount: 20 } : {}) })
  // @ts-expect-error in a row of a list, further down
  answers({ GetOtherTenancies: () => [{ ...card, user: { ...card.user, phone: '' } }] })
  answers({
    // @ts-expect-error in a late answer
    async GetPrice({ user }) {
      await Promise.resolve()
      return { ...price, owner: user.id }
    },
  })
  // @ts-expect-error a missing field
  answers({ GetPrice: () => ({ balance: 1, price: 2 }) })
  // @ts-expect-error a misspelt endpoint
  answers({ GetPrices: () => price })
  // @ts-expect-error what the hub answers
  hubAnswers({ SendEndMsg: () => ({ target: 'CloseSession', message: { id: '', newMsg, type: 1 } }) })
}
