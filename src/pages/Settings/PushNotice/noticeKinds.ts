import type { NoticeType } from '@/common/api/records/user'

export interface NoticeKind {
  key: NoticeType
  group: string
  title: string
  hasSound: boolean
}
export const noticeKinds: NoticeKind[] = [
  { key: 'normalNotice', group: '一般通知', title: '收到新消息 & 未读提醒', hasSound: true },
  { key: 'tenantNotice', group: '租客专属通知', title: '匹配到新的出租人', hasSound: false },
  { key: 'landlordNotice', group: '出租人专属通知', title: '匹配到新的租客', hasSound: true },
  { key: 'specialNotice', group: '特殊', title: '完成任务通知', hasSound: true },
]
