import { expect, test } from 'vitest'
import { h, reactive, ref } from 'vue'
import { startApp } from '../../../tests/harness.ts'
import VeltoVisit from './velto-visit.vue'

test('the copied code shows when it has come, and the buttons hand over to the page', async () => {
  const { mount, tap, text, clock, find, settled } = await startApp()
  const events: string[] = []
  const visit = ref<InstanceType<typeof VeltoVisit>>()
  const props = reactive({ type: 'team', content: '' })
  const listeners = { onShare: () => events.push('share'), onRefresh: () => events.push('refresh') }
  await mount(() => h(VeltoVisit, { ...props, ...listeners, ref: visit }))
  visit.value!.open()
  await clock.pass(500)
  expect(text()).toContain('加载中...')
  props.content = 'AJ27'
  await settled()
  expect(text()).toContain('AJ27')
  await tap('刷新')
  await tap('前往粘贴分享出去')
  expect(text()).toContain('AJ27')
  find('前往粘贴分享出去').querySelector('i')!.click()
  await clock.pass(500)
  expect(events).toEqual(['refresh', 'share', 'share'])
  expect(text()).not.toContain('AJ27')
})
