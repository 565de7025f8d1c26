import { defineComponent, h } from 'vue'
import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { HouseCard } from '@/common/api/records/house'
import { calcLease, leaseOf } from '@/components/house-summary/calcLease'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import { useHouseChoice } from './useHouseChoice'

async function startChoice(tenancyId?: string) {
  const running = await startApp({ as: '13800000002' })
  const Host = defineComponent({
    setup(_props, { expose }) {
      expose({ choice: useHouseChoice({ city: () => '深圳市', testedFor: () => tenancyId }) })
      return () => h(VeltoPage)
    },
  })
  const { choice } = await running.mount<{ choice: ReturnType<typeof useHouseChoice> }>(Host)
  const answer = (...ids: string[]) =>
    running.backend.answer('GetMyHouseListCard', { data: ids.map((id) => ({ id }) as HouseCard) })
  return {
    ...running,
    choice,
    answer,
    ids: () => choice.list.items.map(({ id, checked }) => id + (checked ? '✓' : '')),
  }
}

test('up to three houses are picked, and a search keeps them', async () => {
  const { choice, answer, ids, text, settled, clock, backend } = await startChoice()
  answer('a', 'b', 'c', 'd', 'e')
  choice.startOver()
  await settled()
  choice.list.items.slice(0, 4).forEach(choice.tap)
  await settled()
  expect(ids()).toEqual(['a✓', 'b✓', 'c✓', 'd', 'e'])
  expect(text()).toContain('每次最多选择３套喔！')

  answer('x', 'b')
  choice.searchKey.value = '南山'
  await clock.pass(399)
  expect(ids()).toHaveLength(5)
  await clock.pass(1)
  expect(ids()).toEqual(['x', 'b✓', 'a✓', 'c✓'])
  expect(backend.requests('GetMyHouseListCard').at(-1)!.body).toMatchObject({ keyword: '南山', pager: { prev: '' } })
})

test('a house tells why it does not suit the renter; the server is asked once', async () => {
  const { choice, answer, ids, settled, backend } = await startChoice('t1')
  answer('a')
  choice.startOver()
  await settled()
  const tap = () => (choice.tap(choice.list.items[0]!), settled())
  backend.answer('CheckMatch', { status: 0 })
  await tap()
  expect(ids()).toEqual(['a'])
  backend.answer('CheckMatch', { data: { reason: '<p>太贵</p>' } })
  await tap()
  expect([ids(), choice.list.items[0]!.reason]).toEqual([['a✓'], '<p>太贵</p>'])
  await tap()
  await tap()
  expect([ids(), backend.requests('CheckMatch').length]).toEqual([['a✓'], 2])
})

test('leases are told in words', () => {
  const days = [1, 30, 45, 180, 210, 360, 390]
  expect(days.map(calcLease)).toEqual(['一天', '1个月', '45天', '半年', '7个月', '一年', '390天'])
  const lease = { shortestLease: 30, shortestLeaseIsCustomize: true, longestLease: 360, longestLeaseIsCustomize: false }
  expect(leaseOf({ ...lease, unlimitMaxPeriod: false })).toEqual({ label: '最短／最长租期', value: '30天／一年' })
  expect(leaseOf({ ...lease, unlimitMaxPeriod: true })).toEqual({ label: '最短租期', value: '30天' })
})
