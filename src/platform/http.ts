interface HttpRequest {
  method?: string
  /** The whole address. `params` join its query. */
  url: string
  params?: unknown
  /** Becomes the JSON body. */
  data?: unknown
  headers?: Record<string, string>
  /** Milliseconds. */
  timeout?: number
}
export interface HttpAnswer {
  status: number
  /** The parsed body, or its text when it is no JSON. */
  body: unknown
  /** What was asked, with the full address. */
  request: HttpRequest
}
/** There was no answer: no network, or the time ran out. `errMsg` contains "fail". */
export interface HttpFailure {
  errMsg: string
  request: HttpRequest
}
export interface Http {
  /** Resolves with any answer, whatever its status; rejects with an `HttpFailure`. */
  request(request: HttpRequest): Promise<HttpAnswer>
  /** Sends one file as a form, under the last part of its path. The answer's body is left as text. */
  upload(request: HttpRequest & { file: Blob; name: string; path: string }): Promise<HttpAnswer>
  /** Rejects also when the server has no such file. */
  download(request: HttpRequest): Promise<Blob>
}

/** Values that are missing are left out, records go as JSON. */
function address(url: string, params: unknown) {
  const query = new URLSearchParams()
  for (const [name, value] of Object.entries((params ?? {}) as Record<string, unknown>))
    if (value !== undefined && value !== null)
      query.set(name, typeof value === 'string' ? value : JSON.stringify(value))
  return query.size ? url + (url.includes('?') ? '&' : '?') + query.toString() : url
}
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

function fail(reason: string, request: HttpRequest): never {
  const failure: HttpFailure = { errMsg: `request:fail ${reason}`, request }
  // eslint-disable-next-line @typescript-eslint/only-throw-error -- the form that error records are made from
  throw failure
}

export function createHttp(send: typeof fetch): Http {
  async function ask<T>(
    { params, ...asked }: HttpRequest,
    body: BodyInit | undefined,
    read: (response: Response) => Promise<T>,
  ) {
    const request = { method: 'GET', timeout: 20_000, ...asked, url: address(asked.url, params) }
    const { method, headers, timeout, url } = request
    try {
      const response = await send(url, { method, headers, body, signal: AbortSignal.timeout(timeout) })
      return { request, status: response.status, body: await read(response) }
    } catch (error) {
      return fail((error as Error).message, request)
    }
  }
  return {
    request(request) {
      const json = { ...request, headers: { 'content-type': 'application/json', ...request.headers } }
      return request.data === undefined
        ? ask(request, undefined, async (response) => parse(await response.text()))
        : ask(json, JSON.stringify(request.data), async (response) => parse(await response.text()))
    },
    upload({ file, name, path, ...request }) {
      const form = new FormData()
      form.append(name, file, path.slice(path.lastIndexOf('/') + 1))
      return ask({ method: 'POST', timeout: 100_000, ...request }, form, (response) => response.text())
    },
    async download(request) {
      const answer = await ask({ timeout: 60_000, ...request }, undefined, (response) => response.blob())
      return answer.status < 300 ? answer.body : fail(String(answer.status), answer.request)
    },
  }
}
