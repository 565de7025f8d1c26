import type { Phone } from '@/platform/phone/phone'

export const RECORD_PERMISSION_STATUS = {
  ALLOWED: 200,
  /** Only the phone's settings can change it. */
  NOT_ALLOWED: 401,
  METHOD_NOT_ALLOWED: 405,
  /** The phone has not asked the user yet, or the user declined this time. */
  REQUEST_PERMISSION: 511,
} as const

const codes = {
  granted: RECORD_PERMISSION_STATUS.ALLOWED,
  denied: RECORD_PERMISSION_STATUS.NOT_ALLOWED,
  undetermined: RECORD_PERMISSION_STATUS.REQUEST_PERMISSION,
}

/** Whether the microphone may be used. Rejects with the code that says why not. */
export async function checkPermission({ permissions, system }: Phone): Promise<{ code: 200 }> {
  const state =
    system.platform === 'ios'
      ? permissions.state('microphone')
      : await permissions.request('microphone').catch((error: { code?: unknown }) => {
          // eslint-disable-next-line @typescript-eslint/only-throw-error -- callers read the code
          throw { code: error.code }
        })
  const code = codes[state]
  if (!code) throw new Error('unknown error throw in getRecordPermissionStatus')
  // eslint-disable-next-line @typescript-eslint/only-throw-error -- callers read the code
  if (code !== 200) throw { code }
  return { code }
}
