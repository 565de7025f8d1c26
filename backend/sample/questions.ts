import type { Html } from '../../src/common/api/records/common.ts'

export interface Question {
  /** The id of its group. */
  type: number
  title: string
  content: Html
}
export const questionTypes = [
  { id: 1, title: '租客问题' },
  { id: 2, title: '房东问题' },
  { id: 3, title: '其他问题' },
]
export const createQuestions = (): Question[] => [
  { type: 1, title: '怎么发布求租？', content: '点击首页下方的“+”，选择“我要租房”，\n填写城市、预算和入住时间即可。' },
  { type: 1, title: '多久会有房东联系我？', content: '发布后系统会马上为您匹配房源，一般当天就有房东联系您。' },
  {
    type: 2,
    title: '怎么录入房源？',
    content: '点击首页下方的“+”，选择“我要出租”。\n房源不多时用精确录入，房源多时用简易录入。',
  },
  { type: 2, title: '联系租客要多少维币？', content: '每次联系前都会显示所需的维币，确认后才会扣除。' },
  { type: 3, title: '怎么联系客服？', content: '在“我的”页面点击“在线客服”。' },
  {
    type: 3,
    title: '在哪里查看我提交的反馈？',
    content:
      '请打开<a href="Feedbacks">我的反馈</a>。\n提交反馈前请先阅读<a href="Agreements?target=service">服务协议</a>。',
  },
  {
    type: 3,
    title: '在哪里了解更多租房知识？',
    content: '请浏览<a href="https://www.gov.cn/fuwu/">租房指南</a>。',
  },
]
