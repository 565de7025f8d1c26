import { catchMixin } from '@/common/utils/catchMixin'
import { useApp } from '@/useApp'
import { useConversation } from '@/pages/Chatroom/Chat/conversation'

/** Ends the conversation. It stays open until the server has agreed. */
export function useTalkEnd() {
  const { $store } = useApp()
  const { chat } = useConversation()
  const { openError, task } = catchMixin()
  const end = task(() => chat.end(), { isDeed: true })
  return () => {
    if ($store.state.websocketStatus) return void end()
    openError({ desc: '结束对话失败！请检查您的网络', type: 2 })
  }
}
