import type { CommonWordType } from '@/common/api/records/chat'
import type { SessionType } from '@/common/api/records/chat'

/** Whom phrases are for, by their `type`. Two have the colours of their side. */
export const comlangTypes: { type: CommonWordType; name: string; side?: SessionType }[] = [
  { type: 0, name: '通用类型' },
  { type: 1, name: '租房专用', side: 'tenant' },
  { type: 2, name: '出租专用', side: 'landlord' },
]
