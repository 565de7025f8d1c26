import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import type { Storage } from '@/platform/storage'
import { cutFeedback, problemOf } from './feedbackText'

const letters = (count: number) => 'a'.repeat(count)
test.each([
  [letters(160), 150, 150],
  [letters(100) + ' '.repeat(50) + letters(100), 200, 150],
  [letters(140) + '\n'.repeat(20) + letters(50), 160, 150],
  [`${letters(149)}😀`, 149, 150],
  ['两字  三个字', 7, 5],
])('of %j %i characters are kept, and %i count', (typed, length, count) => {
  const cut = cutFeedback(typed)
  expect([cut.text.length, cut.count]).toEqual([length, count])
})

test.each([
  ['', '请先输入内容'],
  [' \n\u3000 ', '不允许输入内容为纯空格'],
  ['！！！？？？', '不允许输入内容为纯符号'],
  ['😀😀😀😀😀', '不允许输入内容为纯符号'],
  ['四个字符', '输入内容少于5个字符'],
  ['好a！！！', undefined],
])('%j: %s', (typed, problem) => expect(problemOf(cutFeedback(typed))).toBe(problem))

/** The form on the page of the help centre. */
async function start(storage?: Storage) {
  const running = await startApp({ as: '13800000001', storage })
  const { backend, clock, open, tap, fill } = running
  return {
    ...running,
    requests: () => backend.requests('AddSuggest').map(({ body }) => body),
    async submit(text: string) {
      await open('Agreements', { target: 'question' })
      await tap('我要反馈问题 / 提出建议')
      await clock.pass(200)
      await tap('提出建议')
      await clock.pass(500)
      await fill('点此输入详细内容', text)
      await tap('提交')
    },
  }
}

test('what is sent is told with thanks; the next one has to wait, also after a restart', async () => {
  const { app, requests, submit, text } = await start()
  await submit('地图 <打不开>')
  expect(requests()).toEqual([{ type: 2, content: '地图&ensp;&lt;打不开&gt;', version: app.phone.system.appVersion }])
  expect(text()).toContain('非常感谢您的建议。')

  const again = await start(app.storage)
  await again.submit('地图打不开了')
  expect([again.requests().length, again.text()]).toEqual([0, expect.stringContaining('提交太频繁了')])
  await again.clock.pass(30_000)
  await again.tap('提交')
  expect(again.requests()).toHaveLength(1)
})

test('ten a day, until the next day or until the server itself refuses one', async () => {
  const { app, backend, clock, requests, submit, tap, text } = await start()
  const full = () => app.storage.set('FEEDBACK_QUANTITY_SUBMITTED_TODAY', { timestamp: Date.now(), count: 10 })
  full()
  await submit('地图打不开了')
  expect([requests().length, text()]).toEqual([0, expect.stringContaining('超过今天上限')])
  await clock.pass(86_400_000)
  backend.answer('AddSuggest', { state: 1002, desc: '内容不合适' })
  await tap('提交')
  expect([requests().length, text()]).toEqual([1, expect.stringContaining('内容不合适')])
  expect(app.storage.get('FEEDBACK_QUANTITY_SUBMITTED_TODAY')).toBe('')
  await tap('提交')
  expect(requests()).toHaveLength(2)
})
