import type { AppContext } from '../../context.ts'

export interface Session {
  /** Leaves nothing of the account behind. It never navigates. True keeps the countdown of the verification code. */
  loginOut(keepCountdown?: boolean): void
  /** Registers the phone with the back-end; `done` gets its id. */
  getDevice(done?: (facilityId: string) => void): void
}

export function createSession(_app: AppContext): Session {
  return { loginOut() {}, getDevice() {} }
}
