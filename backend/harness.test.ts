import { expect, test } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { onLoad, onShow } from '../src/platform/pages/index.ts'
import { useApp } from '../src/useApp.ts'
import { startApp } from '../tests/harness.ts'

/** Shows the price of a contact, once it is asked for. */
const Price = defineComponent({
  props: { unit: { type: String, required: true } },
  setup(props, { expose }) {
    const { api } = useApp()
    const text = ref('')
    const seen: string[] = []
    onLoad(({ id }) => void seen.push(`load ${id}`))
    onShow(() => void seen.push('show'))
    expose({ seen })
    const ask = () =>
      api.GetPrice().then(
        ({ price }) => (text.value = `${price}${props.unit}`),
        (error: { desc: string }) => (text.value = error.desc),
      )
    return () => [h('button', { onClick: ask }, '查看价格'), text.value]
  },
})

test('a component runs as a page of a whole app', async () => {
  const { app, mount, tap, text, backend, clock } = await startApp({ as: '13800000002' })
  const { seen } = await mount<{ seen: string[] }>(Price, { props: { unit: '维币' }, query: { id: 7 } })
  expect(seen).toEqual(['load 7', 'show'])
  expect(app.$router.route.query).toEqual({ id: 7 })

  await tap('查看价格')
  expect(text()).toContain('50维币')
  backend.answer('GetPrice', { state: 1002, desc: '稍后再试' })
  await tap('查看价格')
  expect(text()).toContain('稍后再试')
  expect(backend.requests('GetPrice')).toHaveLength(2)

  backend.answer('GetPrice', { delay: 30_000 })
  await tap('查看价格')
  await clock.pass(14_000)
  expect(text()).toContain('稍后再试')
  await clock.pass(1000)
  expect(text()).toContain('检查网络')
})

test('a hub call reaches the app once it is connected', async () => {
  const { app, backend, connect } = await startApp({ as: '13800000002' })
  const targets: string[] = []
  app.events.on('receiveMessage', ([, { messages }]) => void targets.push(...messages.map(({ target }) => target)))
  expect(await backend.callHub('RefreshConfig', [])).toBe(0)
  await connect()
  expect(await backend.callHub('RefreshConfig', [])).toBe(1)
  expect(targets).toEqual(['RefreshConfig'])
})
