import { expect, test } from 'vitest'
import { startApp } from '../../tests/harness.ts'
import { types_ac, types_mu } from './index'

const LANDLORD = '13800000002'

test('an older answer never replaces a newer one, and who waited for it goes on with the newer', async () => {
  const { app, backend, clock } = await startApp({ as: LANDLORD })
  const { state, dispatch } = app.$store
  const user = state.userInfo as object
  backend.answer('GetUserInfo', { data: { ...user, nickName: '旧' }, delay: 500 })
  backend.answer('GetUserInfo', { data: { ...user, nickName: '新' } })
  const told: string[] = []
  void dispatch(types_ac.GETUSERINFO, ({ nickName }) => told.push(nickName))
  await clock.pass(10)
  void dispatch(types_ac.GETUSERINFO, ({ nickName }) => told.push(nickName))
  await clock.pass(1000)
  expect(told).toEqual(['新', '新'])
  expect(state.userInfo).toMatchObject({ nickName: '新' })
})

test('a count that was asked for somebody who has left is dropped', async () => {
  const { app, backend, clock } = await startApp({ as: LANDLORD })
  backend.answer('GetMatchedTenantCount', { data: 7, delay: 500 })
  void app.root.countMatches()
  app.$store.commit(types_mu.SETTOKEN, 'somebody else')
  await clock.pass(1000)
  expect(app.$store.state.newMatchCount).toBe(0)
})
