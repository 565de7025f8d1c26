import { defineComponent, h, useTemplateRef, type Component } from 'vue'
import { expect, test, vi } from 'vitest'
import { startApp } from '../../tests/harness.ts'
import VeltoPage from '@/components/velto-page/velto-page.vue'
import { useLazyPart } from './useLazyPart'

/** It needs a part of its own to do what it is told. */
const Greeter = defineComponent({
  setup(_props, { expose }) {
    const line = useTemplateRef<HTMLElement>('line')
    expose({ greet: () => (line.value!.textContent = '你好') })
    return () => h('p', { ref: 'line' })
  },
}) as unknown as Component & (new () => { greet(): void })
const file = { __esModule: true, default: Greeter }

test('what is used before it is there does as it is told once it has come, also after a failure', async () => {
  const offline = new Error('offline') // once while nobody needs the part, and once when it is used
  const load = vi
    .fn(() => Promise.resolve(file))
    .mockRejectedValueOnce(offline)
    .mockRejectedValueOnce(offline)
  const Host = defineComponent({
    setup(_props, { expose }) {
      const greeter = useLazyPart(load)
      expose({ greet: () => greeter.use((part) => part.greet()) })
      const content = () => greeter.isWanted && h(greeter.Part, { ref: greeter.take })
      return () => h(VeltoPage, null, { default: content })
    },
  })
  const { mount, settled, text, tap } = await startApp()
  const { greet } = await mount<{ greet(): void }>(Host)
  greet()
  await settled()
  expect(text()).toContain('请检查网络')
  await tap('我知道了')

  greet()
  await settled()
  expect(text()).toContain('你好')
})
