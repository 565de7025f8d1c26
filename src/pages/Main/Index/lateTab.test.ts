import { expect, test, vi } from 'vitest'
import { startApp } from '../../../../tests/harness.ts'
import { types_mu } from '@/store'

const openError = vi.hoisted(() => vi.fn())
vi.mock('../Match.vue', () => ({
  __esModule: true,
  default: {
    setup(_: unknown, { expose }: { expose: (members: object) => void }) {
      expose({ openError })
      return () => 'Match'
    },
  },
}))

test('new matches are announced once the tab is there that was opened before it came', async () => {
  const { app, open } = await startApp({ as: '13800000002' })
  app.$store.commit(types_mu.UPDATENEWMATCHNUMBER, 3)
  app.$store.commit(types_mu.UPDATETABINDEX, 'Match')
  await open('Index')
  expect(openError.mock.calls).toEqual([[{ desc: '匹配到新求租', type: 2 }]])
  expect(app.$store.state.newMatchNumber).toBe(0)
})
