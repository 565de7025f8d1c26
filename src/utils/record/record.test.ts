import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import { uploadVoice } from '@/common/utils/upload'
import voiceRecorder from './record'

async function start(options: Parameters<typeof startApp>[0] = {}, quota: object = { data: 5 }) {
  const world = await startApp({ as: '13800000001', storage: { currentFingerId: 'phone-1' }, ...options })
  world.backend.answer('GetMyUploadCounts', { ...quota, times: 9 })
  const recorder = voiceRecorder(world.app)
  const log: unknown[] = []
  const record = (more: Parameters<typeof recorder.soundRecord>[0] = {}) =>
    recorder
      .soundRecord({
        onStart: () => log.push('start'),
        onStop: () => log.push('stop'),
        onProgress: (seconds) => log.push(seconds),
        onEnded: ({ resource }) => log.push(resource),
        onError: (error) => log.push((error as Error).name),
        ...more,
      })
      .then(
        (answer) => log.push(`resolved ${String(answer)}`),
        ({ code }: { code: number }) => log.push(code),
      )
  return { ...world, recorder, log, record }
}

test('a recording ends at its limit, and its file goes to the server', async () => {
  const { app, backend, clock, log, record } = await start()
  void record({ maxRecordTime: 3 })
  await clock.pass(5000)
  expect(log).toEqual(['start', 1, 2, 3, 'stop', 'resolved undefined', expect.stringMatching(/\.mp3$/)])
  const { url, duration } = await uploadVoice(app, log.at(-1) as string, 4, 3)
  expect(duration).toBe(3)
  expect(backend.world.files.has(url)).toBe(true)
})

test('it ends when the user lets go: during the checks, while the microphone starts, or later', async () => {
  const { phone, clock, recorder, log, record } = await start()
  recorder.stopSoundRecord()
  void record({ closeInPermissionSuccess: () => true })
  await clock.pass(2000)
  expect(log.splice(0)).toEqual(['resolved false'])

  const { record: begin } = phone.recorder
  phone.recorder.record = async (options) => {
    recorder.stopSoundRecord()
    return begin(options)
  }
  void record({ closeInPermissionSuccess: () => false })
  await clock.pass(2000)
  expect(log.splice(0).slice(0, 3)).toEqual(['start', 'stop', 'resolved undefined'])

  phone.recorder.record = begin
  void record()
  await clock.pass(1500)
  recorder.stopSoundRecord()
  await clock.pass(3000)
  expect(log).toEqual(['start', 1, 'stop', 'resolved undefined', expect.any(String)])
})

test.each([
  { what: 'a refused microphone', phone: { permissions: { microphone: 'denied' as const } }, code: 401 },
  { what: 'one on an iPhone that was never asked for', ios: true, code: 511 },
  { what: 'no uploads left', quota: { data: 0 }, code: 414 },
  { what: 'no id of the phone', id: '  ', code: 407 },
  { what: 'no answer to the quota', quota: { state: 400, desc: 'no' }, code: 500 },
])('$what forbids the recording with $code', async ({ phone, ios, quota, id = 'phone-1', code }) => {
  const settings = ios ? { platform: 'ios', permissions: { microphone: 'undetermined' as const } } : phone
  const { backend, clock, log, record } = await start({ phone: settings, storage: { currentFingerId: id } }, quota)
  await Promise.all([record(), clock.pass(100)])
  expect(log).toEqual([code])
  expect(backend.requests('GetMyUploadCounts')).toHaveLength(id.trim() ? 1 : 0)
})

test('who lets go at once has recorded nothing, and is told of no error; a recording that breaks is one', async () => {
  const { phone, clock, recorder, log, record } = await start()
  const { record: begin } = phone.recorder
  let spoil = () => {}
  phone.recorder.record = async (options) => {
    const file = new Promise<never>((_, reject) => (spoil = () => reject(new DOMException('no data', 'EncodingError'))))
    file.catch(() => {})
    const { stop } = await begin(options)
    return { file, stop: () => (stop(), spoil()) }
  }
  const ended: unknown[] = []
  const onEnded = (result: unknown) => ended.push(result)
  void record({ onEnded })
  await clock.pass(40)
  recorder.stopSoundRecord()
  await clock.pass(100)
  expect(ended).toEqual([{ resource: '', errMsg: 'tooshort' }])
  expect(log).toEqual(['start', 'stop', 'resolved undefined'])

  void record({ onEnded })
  await clock.pass(1500)
  spoil()
  await clock.pass(100)
  expect(ended).toHaveLength(1)
  expect(log).toContain('EncodingError')
})

test('a microphone that fails is told to the screen', async () => {
  const { phone, clock, log, record } = await start()
  phone.answer('recorder', 'denied')
  await Promise.all([record(), clock.pass(100)])
  expect(log).toEqual(['NotAllowedError', 'resolved false'])
})

test('the player takes files of the phone and addresses, and forgets a sound that was stopped meanwhile', async () => {
  const { app, phone, clock, recorder } = await start()
  const { path } = await app.phone.files.add(new Blob(['sound']), 'note.mp3')
  recorder.play({ url: path })
  recorder.stopAudioPlay()
  await clock.pass(0)
  expect(phone.sounds.playing).toBeUndefined()
  recorder.play({ url: path })
  await clock.pass(0)
  expect(phone.sounds.playing!.address).toMatch(/^blob:/)
  const heard: unknown[] = []
  recorder.play({ url: '/uploads/1.mp3', startTime: 2, onProgress: (state) => heard.push(state) })
  await clock.pass(0)
  const { address, options } = phone.sounds.playing!
  options.onProgress!(2.5, 8)
  expect([address, options.from, heard]).toEqual(['/uploads/1.mp3', 2, [{ progress: 2.5, duration: 8 }]])
})
