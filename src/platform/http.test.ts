import { afterEach, expect, test, vi } from 'vitest'
import { createHttp } from './http'

const url = 'https://x.test/a'
afterEach(() => vi.useRealTimers())

test('params join the query, data becomes the body, any answer resolves', async () => {
  const asked: [string, RequestInit][] = []
  const http = createHttp((address, init) => {
    asked.push([address as string, init!])
    return Promise.resolve(new Response('<busy>', { status: 503 }))
  })
  const params = { text: 'a&b 中', none: undefined, empty: '', zero: 0, list: [1, { b: 2 }] }
  const answer = await http.request({ method: 'POST', url: `${url}?c=1`, params, data: { d: 1 } })
  expect(answer).toMatchObject({ status: 503, body: '<busy>' })
  const [address, { body, headers }] = asked[0]!
  expect(Object.fromEntries(new URL(address).searchParams)).toEqual({
    c: '1',
    text: 'a&b 中',
    empty: '',
    zero: '0',
    list: '[1,{"b":2}]',
  })
  expect([body, headers]).toEqual(['{"d":1}', { 'content-type': 'application/json' }])
})

test('a file goes out under its own name', async () => {
  let form = new FormData()
  const http = createHttp((_, init) => {
    form = init!.body as FormData
    return Promise.resolve(new Response('{"state":200}'))
  })
  const file = new File(['x'], 'blob', { type: 'audio/mpeg' })
  expect(await http.upload({ url, file, name: '1', path: '_doc/7/voice.mp3' })).toMatchObject({ body: '{"state":200}' })
  expect((form.get('1') as File).name).toBe('voice.mp3')
})

test('without an answer in time, without a network and without a file there is a failure that names the address', async () => {
  vi.useFakeTimers()
  vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => {
    const controller = new AbortController()
    setTimeout(() => controller.abort(new Error('The time ran out')), ms)
    return controller.signal
  })
  const silent = createHttp(
    (_, init) => new Promise((_, reject) => (init!.signal!.onabort = () => reject(init!.signal!.reason as Error))),
  )
  const late = silent
    .request({ url, params: { b: 1 }, data: { c: 1 }, timeout: 3000 })
    .catch((failure: unknown) => failure)
  await vi.advanceTimersByTimeAsync(2999)
  expect(await Promise.race([late, Promise.resolve('waiting')])).toBe('waiting')
  await vi.advanceTimersByTimeAsync(1)
  expect(await late).toEqual({
    errMsg: 'request:fail The time ran out',
    request: expect.objectContaining({ url: `${url}?b=1`, data: { c: 1 } }),
  })

  const offline = createHttp(() => Promise.reject(new TypeError('Failed to fetch')))
  const file = { file: new Blob(['x'], { type: 'image/png' }), name: '1', path: '_doc/a.png' }
  await expect(offline.upload({ url, ...file })).rejects.toMatchObject({ errMsg: 'request:fail Failed to fetch' })
  const missing = createHttp(() => Promise.resolve(new Response('', { status: 404 })))
  await expect(missing.download({ url })).rejects.toMatchObject({ errMsg: 'request:fail 404' })
})
