import { watch } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { useConversation } from '@/pages/Chatroom/Chat/conversation'
import { notices, type Notice } from './notices'

const BAD_WORD = 1007

/** Tells why the server did not take a message. A text with a bad word in it goes back into the box, unless it was resent. */
export function useRefusals(tell: (notice: Notice) => void, wasResent: (id: string) => boolean) {
  const { chat, inputContent } = useConversation()
  const { openError } = catchMixin()

  function takeBack(id: string) {
    if (wasResent(id)) return
    const text = chat.takeBack(id)
    inputContent.value = [text, inputContent.value].filter(Boolean).join('\n') // what was typed since stays
  }
  watch(
    chat.refusal,
    (refusal) => {
      if (!refusal) return
      const { id, state, desc } = refusal
      if (state === BAD_WORD) tell({ ...notices.sensitiveWord, html: desc, sure: () => takeBack(id) })
      else if (desc) openError({ desc, type: 2 })
    },
    { flush: 'sync' },
  )
}
