import { onScopeDispose, ref, watch, type Ref } from 'vue'
import type { FilePath } from '@/common/api/records/common'
import { catchMixin } from '@/common/utils/catchMixin'
import { onHide } from '@/platform/pages'
import { useApp } from '@/useApp'
import voiceRecorder from '@/utils/record/record'

/** The voice notes of a page with messages: one plays at a time, and none once the page is left. */
export interface MessageSounds {
  /** The id of what plays. */
  readonly playing: Readonly<Ref<string | undefined>>
  /** Plays it from the start, or stops it. `heard` is told when it has played to its end. */
  toggle(id: string, path: FilePath, heard?: () => void): void
  stop(): void
}

export function useMessageSounds(): MessageSounds {
  const app = useApp()
  const { openError } = catchMixin()
  const { play, stopAudioPlay } = voiceRecorder(app)
  const playing = ref<string>()

  function stop() {
    if (!playing.value) return
    playing.value = undefined
    stopAudioPlay()
  }
  function toggle(id: string, path: FilePath, heard?: () => void) {
    const isPlaying = playing.value === id
    stop()
    if (isPlaying) return
    playing.value = id
    play({
      url: app.root.sentFile(path),
      onEnded() {
        playing.value = undefined
        heard?.()
      },
      onError() {
        playing.value = undefined
        openError({ desc: '录音播放失败', type: 2 })
      },
    })
  }
  watch(() => app.$store.state.appStatus, stop)
  onHide(stop)
  onScopeDispose(stop)
  return { playing, toggle, stop }
}
