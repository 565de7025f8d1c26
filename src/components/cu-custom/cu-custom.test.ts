import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import CuCustom from './cu-custom.vue'

const names = ({ $router }: { $router: { stack: readonly { name: string }[] } }) =>
  $router.stack.map(({ name }) => name)

test('a page can handle back itself, once in 500 ms', async () => {
  const { app, open, mount, find, clock } = await startApp()
  const onBackPage = vi.fn()
  await open('Index')
  await mount(CuCustom, { props: { isBack: true, customer: true, onBackPage } })
  const button = find('返回')
  button.click()
  button.click()
  await clock.pass(499)
  button.click()
  expect(onBackPage).toHaveBeenCalledTimes(1)
  await clock.pass(1)
  button.click()
  expect(onBackPage).toHaveBeenCalledTimes(2)
  expect(names(app)).toHaveLength(2)
})

test.each([
  { below: [], left: ['Index'] },
  { below: ['Index', 'Setting'], left: ['Index', 'Setting'] },
])('from a page over $below back leads to $left', async ({ below, left }) => {
  const { app, open, mount, tap } = await startApp()
  for (const name of below) await open(name)
  await mount(CuCustom, { props: { isBack: true } })
  await tap('返回')
  expect(names(app)).toEqual(left)
})
