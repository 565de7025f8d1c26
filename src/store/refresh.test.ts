import { expect, test } from 'vitest'
import type { Role } from '@/common/api/records/common'
import type { UserInfo } from '@/common/api/records/user'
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

test('what was changed here since the record was asked for holds, the rest of it is taken', async () => {
  const { app, backend, clock } = await startApp({ as: LANDLORD })
  const { state, commit, dispatch } = app.$store
  const user = state.userInfo as UserInfo
  const ask = (displayLayout: Role = 3) => {
    backend.answer('GetUserInfo', { data: { ...user, wxState: 1, displayLayout }, delay: 500 })
    return Promise.all([dispatch(types_ac.GETUSERINFO), clock.pass(500)])
  }
  const asked = ask()
  commit(types_mu.UPDATEUSERROLE, 2)
  commit(types_mu.UPDATEUSERINFO, { ...user, nickName: '老王' })
  await asked
  expect([state.role, state.userInfo]).toMatchObject([2, { nickName: '老王', wxState: 1 }])

  await ask() // the server has not heard of the new side
  expect([state.role, state.userInfo]).toMatchObject([2, { nickName: '王建国' }])
  expect(backend.requests('SetDisplayLayoutType').at(-1)!.body).toEqual({ displayLayoutType: 2 })

  commit(types_mu.UPDATEUSERROLE, 3)
  await ask(2)
  expect(state.role).toBe(2)
})

test('a number that has changed since it was asked for is asked for again', async () => {
  const { app, backend, clock } = await startApp({ as: LANDLORD })
  backend.answer('GetMatchedTenantCount', { data: 17, delay: 500 })
  backend.answer('GetMatchedTenantCount', { data: 16 })
  void app.root.countMatches()
  app.$store.commit(types_mu.UPDATENEWMATCHCOUNT, 4)
  await clock.pass(1000)
  expect(app.$store.state.newMatchCount).toBe(16)
})

test('a number that keeps changing is asked for only once more', async () => {
  const { app, backend, clock } = await startApp({ as: LANDLORD })
  for (let count = 1; count <= 9; count++) backend.answer('GetMatchedTenantCount', { data: 10 + count, delay: 500 })
  void app.root.countMatches()
  for (let count = 1; count <= 9; count++) {
    app.$store.commit(types_mu.UPDATENEWMATCHCOUNT, count)
    await clock.pass(400)
  }
  expect(backend.requests('GetMatchedTenantCount')).toHaveLength(2)
})
