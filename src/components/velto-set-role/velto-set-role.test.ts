import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { startApp } from '../../../tests/harness.ts'
import type { LandlordIdentity } from '@/common/api/records/house'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import VeltoSetRole from './velto-set-role.vue'

const types = ['个人房东', '公寓', '地产', '转租', '二房东', '品牌'].map((name, index) => ({ id: index + 1, name }))
const agency = { type: 3, names: ['安居找房'] }

async function openPopup(identity: Partial<LandlordIdentity>, props: { type?: boolean; isConfirm?: boolean } = {}) {
  const app = await startApp({ as: '13800000002' })
  const heard: unknown[][] = []
  const popup = ref<InstanceType<typeof VeltoSetRole>>()
  const listeners = {
    onEditRole: (...args: unknown[]) => void heard.push(['editRole', ...args]),
    onCloseSetRole: (...args: unknown[]) => void heard.push(['closeSetRole', ...args]),
  }
  await app.mount(() => h(VeltoPage, () => h(VeltoSetRole, { ...props, ...listeners, ref: popup })))
  const answer = { data: { types, type: 0, dayCondition: 0, disable: false, ...identity } }
  app.backend.answer('GetLandlordIdentityInfo', answer)
  const open = async () => {
    popup.value!.open()
    await app.settled()
    await app.clock.pass(300)
  }
  await open()
  const selected = () => document.querySelector('[role=radio][aria-checked=true]')?.textContent?.trim()
  const isOpen = () => !!document.querySelector('.popup:not([aria-hidden]) .options')
  const tap = async (label: string) => {
    await app.tap(label)
    await app.clock.pass(400) // a second tap any sooner does not count
  }
  const sent = () => app.backend.requests('SetLandlordIdentify').map(({ body }) => body)
  return { ...app, open, heard, selected, isOpen, tap, sent }
}

test('a first identity: chosen, named, sent once, and still there when the popup opens again', async () => {
  const { app, backend, clock, tap, text, heard, selected, isOpen, sent, open, find } = await openPopup(
    {},
    { type: true },
  )
  expect(text()).toContain('您需要先设置出租身份')
  await tap('确认无误 ，立即设置')
  expect(text()).toContain('请选择您的出租身份！')
  await tap('品牌')
  expect(text()).toContain('( 如有 ) 请填写您所属的品牌名称')
  expect(text()).not.toContain('( 例 :')
  await tap('地产')
  expect(text()).toMatch(/请填写您所属的地产名称\( 例 : /)
  await clock.pass(3000)
  await tap('确认无误 ，立即设置')
  expect(text()).toContain('请至少新增一个地产')

  await tap('点此选择／填写')
  expect(app.$router.route).toMatchObject({ name: 'RentalList', query: { type: 3, title: '地产', chooseName: '[]' } })
  app.events.emit('getRentalName', '安居找房')
  await app.$router.back()
  await clock.pass(3000)
  backend.answer('SetLandlordIdentify', { data: true, delay: 1000 })
  backend.answer('GetLandlordIdentityInfo', { data: { types, ...agency, dayCondition: 7, disable: true } })
  find('确认无误 ，立即设置').click()
  await clock.pass(500)
  find('确认无误 ，立即设置').click()
  await clock.pass(1000)
  expect(sent()).toEqual([agency])
  expect(heard).toEqual([
    ['editRole', 3, '["安居找房"]', true],
    ['closeSetRole', 3],
  ])
  expect([isOpen(), app.storage.get('chooseNames')]).toEqual([false, ''])

  const asked = backend.requests('GetLandlordIdentityInfo').length
  await open()
  expect([isOpen(), selected()]).toEqual([true, '地产'])
  expect(text()).toMatch(/安居找房.{0,3}修改/)
  expect(backend.requests('GetLandlordIdentityInfo')).toHaveLength(asked)
})

test('what did not change is not sent; cancelling forgets the choice', async () => {
  const { app, tap, heard, isOpen, sent, open, selected } = await openPopup(agency)
  await tap('确认无误 ，立即设置')
  expect(heard).toEqual([
    ['editRole', 3, '["安居找房"]'],
    ['closeSetRole', 3],
  ])
  await open()
  await tap('转租')
  expect(app.storage.get('chooseNames')).toMatchObject({ currentFeatureId: 4 })
  await tap('稍后设置')
  expect(heard.at(-1)).toEqual(['closeSetRole', 3])
  expect([isOpen(), sent(), app.storage.get('chooseNames')]).toEqual([false, [], ''])
  await open()
  expect(selected()).toBe('地产')
})

test('is the identity still right?', async () => {
  const { find, heard, isOpen, selected, sent, tap, text } = await openPopup(agency, { isConfirm: true })
  expect(text()).toContain('请更新／确认您当前的出租身份')
  await tap('个人房东')
  await tap('还原设置')
  expect([isOpen(), selected(), heard]).toEqual([true, '地产', []])
  expect(() => find('还原设置')).toThrow()
  await tap('确认没有变更')
  expect([isOpen(), heard, sent()]).toEqual([false, [['closeSetRole', 3]], []])
})

test('a refused identity can be mended', async () => {
  const { backend, tap, text, isOpen, selected, heard } = await openPopup({})
  await tap('个人房东')
  backend.answer('SetLandlordIdentify', { state: 1002, desc: '七天内只能修改一次' })
  await tap('确认无误 ，立即设置')
  expect(text()).toContain('七天内只能修改一次')
  expect([isOpen(), selected(), heard]).toEqual([true, '个人房东', []])
})
