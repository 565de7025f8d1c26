import type { FeedbackType } from '@/common/api/records/user'
import type { IconName } from '@/components/velto-icons/iconGlyphTable'

interface Kind {
  title: string
  /** The word after "感谢您的". */
  noun: string
  icon: IconName
  color: string
}
/** The two kinds of what users tell the platform, by the type that is sent. */
export const feedbackOrSuggest: Record<FeedbackType, Kind> = {
  1: { title: '反馈问题', noun: '反馈', icon: 'feedbacks-question', color: '#819cd5' },
  2: { title: '提出建议', noun: '建议', icon: 'feedbacks-suggestion', color: '#ffa96d' },
}
