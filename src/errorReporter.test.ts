import { expect, test, vi } from 'vitest'
import { startApp } from '../tests/harness.ts'
import { createErrorReporter } from './errorReporter'

test('a fault reaches the log of the server once, in half of the cases', async () => {
  const { app, backend, mount, settled } = await startApp({ as: '13800000002' })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const random = vi.spyOn(Math, 'random').mockReturnValue(0.7)
  const report = createErrorReporter(app)
  const fault = new RangeError('太多')
  const logged = async () => {
    await settled()
    return backend.requests('WriteLog').map(({ path }) => {
      const log = new URL(path, 'http://x').searchParams.get('log')!
      expect(log).toMatch(/^用户报错监听：\{"env":"APP"/)
      return JSON.parse(log.slice('用户报错监听：'.length)) as Record<string, unknown>
    })
  }

  report(fault, null, 'setup')
  expect(await logged()).toEqual([])
  random.mockReturnValue(0.2)
  report(fault, null, 'setup')
  report(fault, null, 'setup')
  expect(await logged()).toMatchObject([
    { type: 'RangeError', error: '太多', info: 'setup', route: 'onLaunch', code: expect.any(String) },
  ])

  await mount({ render: () => null }, { page: 'Login', query: { verifyCode: '654321', from: 'x' } })
  report(fault, null, 'click')
  const records = await logged()
  expect(records).toHaveLength(2)
  expect(records[1]!.route).toEqual({
    path: '/pages/Member/Login',
    query: { verifyCode: '***', from: 'x' },
    params: {},
  })
  vi.restoreAllMocks()
})
