export interface HttpRequest {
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
  /** Sends one file as a form. The answer's body is left as text. */
  upload(request: HttpRequest & { file: Blob; name: string; fileName?: string }): Promise<HttpAnswer>
  download(request: HttpRequest): Promise<Blob>
}

function address(url: string, params: unknown) {
  const fields = Object.entries((params ?? {}) as Record<string, unknown>).filter(([, value]) => value != null)
  const query = new URLSearchParams(
    fields.map(([name, value]) => [name, typeof value === 'object' ? JSON.stringify(value) : String(value)]),
  ).toString()
  return query ? url + (url.includes('?') ? '&' : '?') + query : url
}
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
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
      const failure: HttpFailure = { errMsg: `request:fail ${(error as Error).message}`, request }
      // eslint-disable-next-line @typescript-eslint/only-throw-error -- the form that error records are made from
      throw failure
    }
  }
  return {
    request(request) {
      const json = { ...request, headers: { 'content-type': 'application/json', ...request.headers } }
      return request.data === undefined
        ? ask(request, undefined, async (response) => parse(await response.text()))
        : ask(json, JSON.stringify(request.data), async (response) => parse(await response.text()))
    },
    upload({ file, name, fileName, ...request }) {
      const form = new FormData()
      form.append(name, file, fileName ?? `${Date.now()}.${file.type.split('/')[1] ?? 'bin'}`)
      return ask({ method: 'POST', timeout: 100_000, ...request }, form, (response) => response.text())
    },
    download: async (request) =>
      (await ask({ timeout: 60_000, ...request }, undefined, (response) => response.blob())).body,
  }
}
