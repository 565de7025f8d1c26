import { expect, test, type Page } from '@playwright/test'
import { control, LANDLORD, sent, startAs } from './backend.ts'
import { Wire } from './wire.ts'

let wire: Wire
test.beforeEach(async ({ page }) => {
  wire = new Wire()
  await wire.mend()
  await startAs(page, LANDLORD, wire.url)
  await page.goto(wire.url)
  await expect.poll(() => callHub(page, 'first')).toBe(1)
})
test.afterEach(() => wire.cut())

/** Tells the app of a new match, and answers how many of its connections heard it. */
const callHub = (page: Page, bubble: string) =>
  control<number>(page, 'hub', {
    to: LANDLORD,
    target: 'AddMatchTenancy',
    arguments: [{ tenantIds: ['1'] }, bubble],
  })
/** The new matches that the app has taken note of. */
async function heard(page: Page, bubble: string) {
  const reports = await sent<{ ids: string[] }>(page, 'ReadBubbleMessage')
  return reports.filter(({ body }) => body.ids.includes(bubble)).length
}

test('a call of the server reaches the app, once, also after the network was gone', async ({ page }) => {
  for (const bubble of ['second', 'third']) {
    wire.cut()
    await expect.poll(() => callHub(page, 'nobody')).toBe(0)
    await wire.mend()
    await expect.poll(() => callHub(page, bubble)).toBe(1)
    await expect.poll(() => heard(page, bubble)).toBe(1)
  }
  expect([await heard(page, 'second'), await heard(page, 'nobody')]).toEqual([1, 0])
})
