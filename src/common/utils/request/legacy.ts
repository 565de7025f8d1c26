import type { AppContext } from '@/context'
import type { HttpAnswer, HttpFailure } from '@/platform/http'
import { createHeaders } from './headers'
import { cleanAddress, dataOf } from './index'
import { createTransfer, NETWORK_FAILED, UNLISTED, type ErrorRecord } from './StatusCode'

const RETRY_MS = 1000

/** Sends to an endpoint or to a whole address, and once more when there was no answer. */
export type LegacyRequest = (
  url: string,
  data?: unknown,
  method?: 'GET' | 'POST',
  ...flags: [unused?: boolean, retry?: boolean]
) => Promise<unknown>

export function createLegacyRequest(app: AppContext): LegacyRequest {
  const transfer = createTransfer(app)

  function judge(answer: HttpAnswer) {
    const success = dataOf(answer)
    if (success) return success.data
    const record = transfer(answer)
    const isLogged = record?.type === 0 && record.code === undefined
    if (!record || isLogged || record.code === 1010) return undefined
    /* eslint-disable @typescript-eslint/only-throw-error -- records are what callers expect, and once a bare text */
    if (record.code === 1001) throw record.desc
    if (!record.fromApi?.endsWith(UNLISTED)) throw record
    throw { ...record, fromApi: record.fromApi.slice(0, -UNLISTED.length), desc: '网络错误', type: 2 }
  }

  return async function request(url, data, method = 'GET', ...[, retry = true]) {
    const address = cleanAddress(url)
    const whole = /^https?:/i.test(address) ? address : app.$url + address
    const call = { method, url: whole, headers: createHeaders(app, url) }
    const answer = await app.http
      .request({ ...call, [method === 'GET' ? 'params' : 'data']: data })
      .catch((failure: HttpFailure) => failure)
    if (!('errMsg' in answer)) return judge(answer)
    if (!retry) throw { fromApi: whole + UNLISTED, desc: NETWORK_FAILED, type: 1 } satisfies ErrorRecord
    await new Promise((resolve) => setTimeout(resolve, RETRY_MS))
    return request(url, data, method, false, false)
  }
}
