import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'

export const LANDLORD = '13800000002'
export const tokenOf = (phone: string) => `${phone}.19.${randomUUID()}`

/** The app starts in a world of its own, for a landlord who has seen today's offer. */
export async function startAsLandlord(page: Page, baseURL = '') {
  await page.context().addCookies([{ name: 'world', value: randomUUID(), url: baseURL }])
  const token = tokenOf(LANDLORD)
  const answer = await page.request.get('/Member/User/GetUserInfo', { headers: { Authorization: `Bearer ${token}` } })
  const { data: userInfo } = (await answer.json()) as { data: { id: string } }
  await page.addInitScript(
    (stored) => {
      for (const [key, value] of Object.entries(stored)) localStorage[key] ??= JSON.stringify(value)
    },
    { token, userInfo, role: 3, [`velto_prompry_${userInfo.id}`]: true },
  )
}
