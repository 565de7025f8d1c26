import type { AppContext } from '../../../context.ts'
import type { ApiRequest } from '../../api/index.ts'

/** Sends one request to the back-end. Resolves with the `data` of the answer, rejects with an `ErrorRecord`. */
export function createRequest(app: AppContext) {
  return async ({ url, ...request }: ApiRequest): Promise<unknown> => {
    const { body } = await app.http.request({ ...request, url: app.$url + url })
    return (body as { data: unknown }).data
  }
}
