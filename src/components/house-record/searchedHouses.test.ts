import { defineComponent, h } from 'vue'
import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { HouseCard } from '@/common/api/records/house'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import { useSearchedHouses } from './useSearchedHouses'

test('a list whose server repeats a page ends', async () => {
  const houses = Array.from(
    { length: 5 },
    (_, id) => ({ id: String(id), leaseInception: null }) as unknown as HouseCard,
  )
  const { mount } = await startApp({ as: '13800000002' })
  const list = await mount<ReturnType<typeof useSearchedHouses>>(
    defineComponent((_, { expose }) => {
      expose(useSearchedHouses({ ask: () => Promise.resolve({ houses, take() {} }) }))
      return () => h(VeltoPage)
    }),
  )
  await list.houses.reload()
  await list.houses.loadMore()
  expect(list.houses.state.ended).toBe(true)
})
