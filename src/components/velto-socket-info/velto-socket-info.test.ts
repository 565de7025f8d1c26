import { h } from 'vue'
import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import { types_mu } from '@/store'
import VeltoSocketInfo from './velto-socket-info.vue'

test('the strip tells why there is no connection and leads to the settings', async () => {
  const { app, phone, mount, settled, text, tap } = await startApp()
  await mount(() => h(VeltoSocketInfo, () => '请检查网络设置。'))
  const shown = []
  for (const status of [0, 1, 2]) {
    app.$store.commit(types_mu.UPDATENETWORKSTATUS, status)
    await settled()
    shown.push(text())
  }
  expect(shown).toEqual([
    '',
    expect.stringContaining('未连接网络，快去检查一下网络设置吧'),
    expect.stringContaining('请检查网络设置。'),
  ])
  await tap('请检查网络设置。')
  expect(phone.calls.at(-1)).toEqual(['permissions.openSettings'])
})
