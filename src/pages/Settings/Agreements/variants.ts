import type { Api } from '@/common/api'
import type { Html } from '@/common/api/records/common'
import { brand } from '@/config'
import { withCancellation } from './withCancellation'

interface Variant {
  title: string
  load?(api: Api): Promise<Html>
  /** Its links are not followed. */
  isPlain?: true
}
const policy = { title: '隐私保护政策' }

/** The texts of the platform, by the name that links call them by. */
export const variants: Record<string, Variant | undefined> = {
  question: { title: '帮助与反馈' },
  service: { title: '服务协议', load: (api) => api.GetHelpCenterContentByModule(4) },
  protocol: { ...policy, load: (api) => api.GetHelpCenterContentByModule(5, { brandName: brand }) },
  protocel: { ...policy, load: (api) => api.GetHelpCenterContentByModule(5).then(withCancellation) },
  VBuser: { title: '维币用户协议', load: (api) => api.GetHelpCenterContentByModule(6), isPlain: true },
  permission: { title: '应用权限', load: (api) => api.GetHelpCenterContentByModule(7) },
}
export const variantOf = (target = ''): Variant => variants[target] ?? policy
