import { randomUUID } from 'node:crypto'
import { expect, test, type BrowserContext } from '@playwright/test'
import { Wire } from './wire.ts'

const LANDLORD = '13800000002'

let wire: Wire
test.beforeEach(async ({ context, page }) => {
  wire = new Wire()
  await wire.mend()
  await context.addCookies([{ name: 'world', value: randomUUID(), url: wire.url }])
  const token = `${LANDLORD}.20.${randomUUID()}`
  await page.addInitScript((value) => localStorage.setItem('token', JSON.stringify(value)), token)
  await page.goto(wire.url)
  await expect.poll(() => callHub(context, 'first')).toBe(1)
})
test.afterEach(() => wire.cut())

/** Tells the app of a new match, and answers how many of its connections heard it. */
async function callHub({ request }: BrowserContext, bubble: string) {
  const call = { to: LANDLORD, target: 'AddMatchTenancy', arguments: [{ tenantIds: ['1'] }, bubble] }
  return ((await (await request.post('/dev/hub', { data: call })).json()) as { data: number }).data
}
/** The new matches that the app has taken note of. */
async function heard({ request }: BrowserContext, bubble: string) {
  const answer = await request.post('/dev/requests', { data: { path: 'ReadBubbleMessage' } })
  const { data } = (await answer.json()) as { data: { body: { ids: string[] } }[] }
  return data.filter(({ body }) => body.ids.includes(bubble)).length
}

test('a call of the server reaches the app, once, also after the network was gone', async ({ context }) => {
  for (const bubble of ['second', 'third']) {
    wire.cut()
    await expect.poll(() => callHub(context, 'nobody')).toBe(0)
    await wire.mend()
    await expect.poll(() => callHub(context, bubble)).toBe(1)
    await expect.poll(() => heard(context, bubble)).toBe(1)
  }
  expect([await heard(context, 'second'), await heard(context, 'nobody')]).toEqual([1, 0])
})
