import { expect, test } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'

/** The result of an order for 550 coins, or of one for five renters. */
async function openResult(page: 'WxPayResult' | 'WxPayResult_Promptly', query: object, answer?: object) {
  const started = await startApp({ as: '13800000002' })
  const { app, backend, open } = started
  const orderCode =
    page === 'WxPayResult'
      ? await app.api.CreateVbOrder({ typeId: 'coins_50' })
      : (await app.api.CreatePromptlyOrder()).code
  await open('Index', { tabIndex: 'Profile' })
  if (answer) backend.answer('GetVbRecharOrder', answer)
  await open(page, { orderCode, ...query })
  return { ...started, orderCode, stack: () => app.$router.stack.map(({ name }) => name) }
}

test.each([
  [{ success: 'true' }, true],
  [{ success: true }, true],
  [{ success: 'false' }, false],
  [{ success: '' }, false],
  [{}, false],
])('%j is a success: %s', async (query, isSuccess) => {
  const { text } = await openResult('WxPayResult', query)
  expect(text()).toContain(isSuccess ? '恭喜您获得了：550维币' : '您取消了支付或扣费不成功')
})

test.each([
  ['WxPayResult', '2', 3, '获得550维币'],
  ['WxPayResult', 4, 5, '获得550维币'],
  ['WxPayResult_Promptly', '1', 3, '已获得5位租客推送'],
  ['WxPayResult', undefined, undefined, '您取消了支付'],
] as const)('%s pays again what failed by way %s', async (page, paymentWay, way, told) => {
  const { tap, text, backend, orderCode } = await openResult(page, { success: false, paymentWay })
  await tap('支付遇到问题，点此重新支付')
  const paid = backend.requests('PaymentOrder').map(({ body }) => body as object)
  expect(paid).toEqual(way ? [expect.objectContaining({ orderCode, paymentWay: way })] : [])
  expect(text()).toContain(told)
})

test('a success leads to the renters as a landlord, and to the ledger', async () => {
  const { app, tap, stack } = await openResult('WxPayResult', { success: true, from: 'Profile' })
  await tap('查看购买记录')
  expect(stack()).toEqual(['Index', 'Record'])
  const other = await openResult('WxPayResult_Promptly', { success: 'true' })
  await other.tap('前往联系租客')
  const { tabIndex, role } = other.app.$store.state
  expect([other.stack(), tabIndex, role, app === other.app]).toEqual([['Index'], 'Match', 3, false])
})

test('who has come from outside gets to the main page', async () => {
  const { app, tap, stack } = await openResult('WxPayResult', {})
  await app.$router.replaceAll('WxPayResult', { success: false })
  await tap('返回选择购买方案')
  expect(stack()).toEqual(['Index'])
})

test.each([
  [{ success: 'true' }, '恭喜您获得了：550维币'],
  [{ paymentWay: 2 }, '点此重新支付'],
])('with %j, what the order tells waits for it, and can be asked for again', async (query, told) => {
  const { clock, text, tap } = await openResult('WxPayResult', query, { status: 0, delay: 1000 })
  expect(text()).not.toContain(told.slice(0, 5))
  await clock.pass(1500)
  await tap('我知道了')
  await clock.pass(500)
  await tap('重新加载')
  expect(text()).toContain(told)
})
