import { expect, test } from 'vitest'
import { h, reactive, ref } from 'vue'
import { startApp } from '../../../tests/harness.ts'
import { weChatType } from './sharing'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import VeltoShare from './velto-share.vue'

async function mountSheet(props: Record<string, unknown>, options: Parameters<typeof startApp>[0] = {}) {
  const harness = await startApp(options)
  const state = reactive({ ...props })
  const sheet = ref<InstanceType<typeof VeltoShare>>()
  await harness.mount(() => h(VeltoPage, () => h(VeltoShare, { ...state, ref: sheet })))
  const share = async (changes: Record<string, unknown>) => {
    Object.assign(state, changes)
    await harness.settled()
    void sheet.value!.open()
    await harness.settled()
  }
  await share({})
  const shared = () => harness.phone.calls.filter(([name]) => name.startsWith('share.'))
  return { ...harness, share, shared }
}
const info = { data: { title: '求租两室', desc: '整套', imgUrl: '/a.png' } }

test('a request is shared with a link that names the share', async () => {
  const { tap, share, shared, backend, text, app } = await mountSheet({}, { as: '13800000001' })
  backend.answer('GetTenancyShareInfo', info)
  backend.answer('TenancyShare', { data: 'S1' })
  await share({ params: '7' })
  expect(text()).not.toContain('其他')
  await tap('朋友圈')
  const href = `${app.$urlWeb}/pages/Main/Index?tabIndex=Home&tenancyId=7&shareId=S1`
  expect(shared()).toEqual([
    [
      'share.to',
      { provider: 'weixin', scene: 'WXSenceTimeline' },
      { type: 0, title: '求租两室', summary: '整套', href, imageUrl: '/a.png' },
    ],
  ])
  expect(text()).toContain('分享成功')
})

test('a tap waits for the data of the request that was chosen last', async () => {
  const { tap, share, shared, backend, clock } = await mountSheet({})
  backend.answer('GetTenancyShareInfo', info)
  await share({ params: '7' })
  backend.answer('GetTenancyShareInfo', { ...info, delay: 500 })
  await share({ params: '8' })
  await tap('QQ')
  expect(shared()).toEqual([])
  await clock.pass(500)
  expect(shared()).toHaveLength(1)
  expect(JSON.stringify(shared())).toMatch(/tenancyId=8"/)
  expect(backend.requests('TenancyShare')).toEqual([])
})

test('a request whose data could not be fetched is fetched again by the next tap', async () => {
  const { tap, share, shared, backend, text } = await mountSheet({})
  backend.answer('GetTenancyShareInfo', { state: 400, desc: '请稍后再试' })
  await share({ params: '9' })
  expect(text()).toContain('请稍后再试')
  expect(shared()).toEqual([])
  backend.answer('GetTenancyShareInfo', info)
  await tap('QQ')
  expect(shared()).toHaveLength(1)
})

const invitation = {
  type: 'shareJoinTeamCode',
  shareObj: { title: 'AJ27', desc: 'AJ27', link: 'https://velto.example' },
}

test('on iOS an invitation, here already when the sheet is made, goes to other apps as its text alone', async () => {
  const { tap, shared } = await mountSheet({ params: invitation, type: '1' }, { phone: { platform: 'ios' } })
  await tap('其他')
  expect(shared()).toEqual([['share.system', { type: 0, summary: 'AJ27' }]])
})

test('without QQ the sheet closes and tells that the code was copied', async () => {
  const { tap, share, text, phone, clock } = await mountSheet({ openApps: 'qq', shareType: 'shareJoinTeamCode' })
  await share({ params: invitation })
  await tap('QQ')
  expect(text()).toContain('微信')
  phone.answer('openApp', 'missing')
  await tap('QQ')
  await clock.pass(500)
  expect(text()).not.toContain('微信')
  expect(text()).toContain('已为您复制邀请码 ！您可以随时发送给对方了喔')
})

test.each([
  ['1', 1],
  [5, 5],
  ['9', 0],
  [-1, 0],
  ['abc', 0],
])('WeChat type %j counts as %i', (type, number) => {
  expect(weChatType(type)).toBe(number)
})
