import { sides, type ChatSide } from '@/common/api/records/common'
import type { IconName } from '@/components/velto-icons/iconGlyphTable'

export type OtherSend = 'sendpicture' | 'sendhouse' | 'sendlocation' | 'comlang'

const items: { key: OtherSend; title: string; icon: IconName }[] = [
  { key: 'sendpicture', title: '发送图片', icon: 'chat-sendpicture' },
  { key: 'sendhouse', title: '发送房源', icon: 'chat-sendhouse' },
  { key: 'sendlocation', title: '发送位置', icon: 'chat-sendlocation' },
  { key: 'comlang', title: '发送常用语', icon: 'profile-comlang' },
]
/** What can be sent besides text. Only the letting side has houses. */
export const otherSendList = (side: ChatSide) =>
  items.filter(({ key }) => key !== 'sendhouse' || side === sides.letting.chat)
