import type { UploadType } from '@/common/api/records/user'
import type { ErrorRecord } from '@/common/utils/request/StatusCode'
import type { AppContext } from '@/context'

export const RECORD_UPLOAD_STATUS = {
  ALLOWED_UPLOAD: 201,
  /** The phone has no id. */
  INSUFFICIENT_PERMISSIONS: 407,
  TODAY_BALANCE_NOT_ENOUGH: 414,
  /** The question failed; `message` is its error record. */
  UNKNOWN_ERROR: 500,
} as const

/** Whether this phone has uploads of a type left today. Rejects with the code that says why not. */
export async function whetherToUpload(app: AppContext, uploadType: UploadType = 1): Promise<{ code: 201 }> {
  const fingerId = app.storage.get('currentFingerId')
  /* eslint-disable @typescript-eslint/only-throw-error -- callers read the code */
  if (!String(fingerId).trim()) throw { code: RECORD_UPLOAD_STATUS.INSUFFICIENT_PERMISSIONS }
  const left = await app.api.GetMyUploadCounts({ uploadType, fingerId }).catch((message: ErrorRecord) => {
    throw { code: RECORD_UPLOAD_STATUS.UNKNOWN_ERROR, message }
  })
  if (left <= 0) throw { code: RECORD_UPLOAD_STATUS.TODAY_BALANCE_NOT_ENOUGH }
  /* eslint-enable @typescript-eslint/only-throw-error */
  return { code: RECORD_UPLOAD_STATUS.ALLOWED_UPLOAD }
}
