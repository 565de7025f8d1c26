import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { DeedAnswer, DeedName, Told } from '../../backend/acts.ts'

export const LANDLORD = '13800000002'
export const tokenOf = (phone: string) => `${phone}.19.${randomUUID()}`

/** The development back-end gives this test a world of its own. */
export const enterOwnWorld = (page: Page, url?: string) =>
  page.context().addCookies([{ name: 'world', value: randomUUID(), url }])

/** What the app finds in its storage at its first start. */
export const store = (page: Page, entries: Record<string, unknown>) =>
  page.addInitScript((stored) => {
    for (const [key, value] of Object.entries(stored)) localStorage[key] ??= JSON.stringify(value)
  }, entries)

/** A list that scrolls takes no taps. Playwright scrolls it in search of what to tap, and taps sooner than a finger can. */
const tapWhatScrolls = (page: Page) =>
  page.addInitScript(() => {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync('.scroller [style*="pointer-events: none"] > * { pointer-events: auto }')
    document.adoptedStyleSheets = [sheet]
  })

/** The app starts in a world of its own, for somebody who is signed in. */
export async function startAs(page: Page, phone: string, url?: string) {
  await tapWhatScrolls(page)
  await enterOwnWorld(page, url)
  await store(page, { token: tokenOf(phone) })
}

/** The same for a landlord whose user record is known and who has seen today's offer. */
export async function startAsLandlord(page: Page, url?: string, phone = LANDLORD) {
  await startAs(page, phone, url)
  const headers = { Authorization: `Bearer ${tokenOf(phone)}` }
  const answer = await page.request.get('/Member/User/GetUserInfo', { headers })
  const { data: userInfo } = (await answer.json()) as { data: { id: string } }
  await store(page, { userInfo, role: 3, [`velto_prompry_${userInfo.id}`]: true })
}

/** Posts to the back-end's '/dev/<path>', and gives the data of its answer. */
export async function control<Answer>(page: Page, path: string, data: object) {
  const answer = await page.request.post(`/dev/${path}`, { data })
  return ((await answer.json()) as { data: Answer }).data
}
/** What somebody else does: `act(page, '李小雨', 'write', { with: '王建国', content: '在吗' })`. */
export const act = <Name extends DeedName>(page: Page, as: string, deed: Name, ...[data]: Told<Name>) =>
  control<DeedAnswer<Name>>(page, 'act', { as, deed, ...data })
/** What the app has sent to an endpoint or a path. */
export const sent = <Body = unknown>(page: Page, path: string) =>
  control<{ path: string; body: Body }[]>(page, 'requests', { path })
