import type { AppContext } from '@/context'
import { checkPermission } from './checkPermission'
import { whetherToUpload } from './whetherToUpload'

export { RECORD_PERMISSION_STATUS } from './checkPermission'
export { RECORD_UPLOAD_STATUS } from './whetherToUpload'

interface SoundRecordOptions {
  /** Seconds, 60 unless told. */
  maxRecordTime?: number
  /** Asked after the checks: true when the user has let go meanwhile. It stays until another one is given. */
  closeInPermissionSuccess?: () => boolean
  onStart?: () => void
  onStop?: () => void
  /** Every second, with the seconds so far. */
  onProgress?: (seconds: number) => void
  /** `resource` is the path of the file on the phone; with 'tooshort' there is none, as the user let go at once. */
  onEnded?: (result: { resource: string; errMsg: '' | 'tooshort' }) => void
  onError?: (error: unknown) => void
}
interface PlaySoundOptions {
  /** An address, or the path of a file on the phone. */
  url: string
  startTime?: number
  onEnded?: () => void
  onError?: (error: unknown) => void
  /** Both in seconds. */
  onProgress?: (state: { progress: number; duration: number }) => void
}
interface VoiceRecorder {
  readonly isIos: boolean
  /**
   * Resolves when the recording has been told to stop, with false when none came about. Rejects with the `code` of the
   * microphone or the daily quota that forbids it.
   */
  soundRecord(options?: SoundRecordOptions): Promise<void | false>
  stopSoundRecord(): void
  vibrate(): true
  play(options: PlaySoundOptions): void
  pauseAudioPlay(): void
  stopAudioPlay(): void
  seek(seconds: number): void
}

/** A rental request's note. */
const NOTE = 4
const recorders = new WeakMap<AppContext, VoiceRecorder>()

/** The one recorder and player of the app. */
export default function voiceRecorder(app: AppContext): VoiceRecorder {
  if (!recorders.has(app)) recorders.set(app, createVoiceRecorder(app))
  return recorders.get(app)!
}

function createVoiceRecorder(app: AppContext): VoiceRecorder {
  const { phone } = app
  const player = phone.sounds.createPlayer()
  let closeInPermissionSuccess = () => false
  let stopRecording: (() => void) | undefined
  let asked = 0

  function vibrate(): true {
    phone.vibrate(50)
    return true
  }
  async function soundRecord(options: SoundRecordOptions = {}) {
    const { maxRecordTime = 60, onStart, onStop, onProgress, onEnded, onError } = options
    closeInPermissionSuccess = options.closeInPermissionSuccess ?? closeInPermissionSuccess
    const hasLetGo = closeInPermissionSuccess // the next recording may bring its own before the checks are over
    await Promise.all([checkPermission(phone), whetherToUpload(app, NOTE)])
    if (hasLetGo()) return false

    vibrate()
    let end = () => {}
    const ended = new Promise<void>((resolve) => (end = resolve))
    let isLetGo = false
    let elapsed = 0
    const letGo = () => {
      isLetGo = true
      end()
    }
    stopRecording = letGo // the user may let go before the microphone is ready
    function onTick(seconds: number) {
      elapsed = seconds
      onProgress?.(seconds)
      if (seconds >= maxRecordTime) end()
    }
    try {
      const recording = await phone.recorder.record({ limit: maxRecordTime, onTick })
      onStart?.()
      recording.file.then(end, end) // the phone may end it, too
      await ended
      onStop?.()
      recording.stop()
      void recording.file.then(
        ({ path }) => onEnded?.({ resource: path, errMsg: '' }),
        // A microphone that was open for a moment has recorded nothing that could become a file.
        (error) => (isLetGo && !elapsed ? onEnded?.({ resource: '', errMsg: 'tooshort' }) : onError?.(error)),
      )
    } catch (error) {
      onError?.(error)
      return false
    } finally {
      if (stopRecording === letGo) stopRecording = undefined
    }
  }
  async function play({ url, startTime, onEnded, onError, onProgress }: PlaySoundOptions) {
    const mine = ++asked
    const address = (await phone.files.address(url)) ?? url
    if (mine !== asked) return
    player.play(address, {
      from: startTime,
      onEnd: onEnded,
      onError,
      onProgress: (progress, duration) => onProgress?.({ progress, duration }),
    })
  }
  function stopAudioPlay() {
    asked++
    player.stop()
  }
  return {
    isIos: app.isIos,
    soundRecord,
    stopSoundRecord: () => stopRecording?.(),
    vibrate,
    play: (options) => void play(options),
    pauseAudioPlay: player.pause,
    stopAudioPlay,
    seek: player.seek,
  }
}
