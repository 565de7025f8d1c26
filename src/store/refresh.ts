import type { AppContext } from '@/context'

/** What the server knows better than the store. */
export type Refreshed = 'userInfo' | 'unReadCount' | 'newMatchCount' | 'newTenantCount'

/**
 * Asks the server for a field of the store. An answer for somebody who has left is dropped; so is one that is older than
 * what is there already: who waits for it goes on with the newer one.
 */
export function createRefresh(app: AppContext) {
  const newest = new Map<Refreshed, { asked: number; token: string; answer: unknown }>()
  let questions = 0
  return async <Answer>(
    field: Refreshed,
    ask: () => Promise<Answer>,
    take: (answer: Answer) => void,
  ): Promise<Answer | undefined> => {
    const { token } = app.$store.state
    const asked = ++questions
    const answer = await ask()
    if (app.$store.state.token !== token) return undefined
    const known = newest.get(field)
    if (known?.token === token && known.asked > asked) return known.answer as Answer
    newest.set(field, { asked, token, answer })
    take(answer)
    return answer
  }
}
