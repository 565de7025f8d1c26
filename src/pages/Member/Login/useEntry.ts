import { onScopeDispose } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { onReload } from '@/common/utils/pageParts'
import { useApp } from '@/useApp'
import { onShow } from '@/platform/pages'
import { afterGetuserinfo, startSession, updateLoginMethod, type SignInWay } from './afterSignIn'

interface Attempt {
  /** What the user shows of himself. When only his record did not come, the same again asks for nothing but that. */
  proof: string
  /** Shows it to the server. Answers the session's token, or how to go on without one. */
  ask(): Promise<string | (() => void)>
  /** Noted once there is a session. */
  way?: SignInWay
  /** The home feed of a page that stays open loads again. */
  refreshesHome?: boolean
  /** Who has no password yet is offered one; the ways without a password lead straight to the main page. */
  offersPassword?: boolean
}
export type Entry = ReturnType<typeof useEntry>

/** How every way to sign in ends: with a session, then the user's record, then the main page. */
export function useEntry() {
  const app = useApp()
  const { state } = app.$store
  const { openError, mask } = catchMixin()
  let isGone = false
  onScopeDispose(() => (isGone = true))
  /** There is a session, and the record is there or on its way. */
  let isSignedIn = false
  /** The proof that the server has accepted. */
  let accepted = ''
  let last: Attempt | undefined

  /** Answers that are still to come change nothing. */
  const isOver = () => isGone || isSignedIn

  async function goOn({ refreshesHome, offersPassword = false }: Partial<Attempt> = {}) {
    isSignedIn = true
    const unmask = mask()
    await afterGetuserinfo(app, offersPassword, openError, () => isGone)
    unmask()
    isSignedIn = !!state.userInfo
    if (isSignedIn && (refreshesHome || isGone)) app.events.emit('refreshHome', true)
  }
  const finish = () => void (state.token && !state.userInfo && !isSignedIn && goOn(last))
  onShow(finish)
  onReload(finish)

  return {
    isOver,
    /** Rejects with the server's refusal, unless nobody waits for it any more. */
    async enter(attempt: Attempt) {
      const { proof, ask, way } = attempt
      const { token: before } = state
      const isLate = () => isOver() || state.token !== before
      if (isLate()) return
      if (!before || accepted !== proof) {
        const answer = await ask().catch((error: unknown) => {
          if (!isLate()) throw error
        })
        if (!answer || isLate()) return
        if (typeof answer === 'function') return answer()
        startSession(app, answer)
        if (way) updateLoginMethod(app, way)
        accepted = proof
      }
      last = attempt
      await goOn(attempt)
    },
  }
}
