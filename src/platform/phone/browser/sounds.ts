import type { PlayOptions, SoundPlayer } from '@/platform/phone/phone'

export function createPlayer(): SoundPlayer {
  // One element for all sounds: phones allow sound to an element that a tap has once started.
  const audio = new Audio()
  function stop() {
    audio.onerror = audio.onloadedmetadata = audio.ontimeupdate = audio.onended = null
    audio.pause()
  }
  return {
    play(address, { from = 0, onProgress, onEnd, onError }: PlayOptions = {}) {
      const fail = (error: unknown) => {
        if (audio.onerror !== onerror) return // another sound has taken its place
        stop()
        onError?.(error)
      }
      const onerror = () => fail(audio.error)
      audio.onerror = onerror
      audio.onloadedmetadata = () => void (audio.currentTime = from)
      audio.ontimeupdate = () => onProgress?.(audio.currentTime, audio.duration)
      audio.onended = () => onEnd?.()
      audio.src = address
      audio.play().catch((error: Error) => error.name === 'AbortError' || fail(error))
    },
    pause: () => audio.pause(),
    resume: () => void audio.play().catch(() => {}),
    seek: (seconds) => void (audio.currentTime = seconds),
    stop,
  }
}
