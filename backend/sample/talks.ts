import type { ChatMessageType, RecordConfirmation } from '../../src/common/api/records/chat.ts'

type Said = [type: ChatMessageType, content: string | object, remark?: Omit<RecordConfirmation, 'addTime'>]

/** What only the server writes into conversations, each kind once. */
export const serverMessages = (sessionId: string, tenancyId: string): Said[] => [
  [3, '房子在科技园，<span style="color: #f66565">先付定金</span>可以吗？'],
  [9, '对方开启了<b>房源提醒</b>', { type: 'unofficial', content: '对方疑似非官方人员，<u>点此举报</u>' }],
  [14, { content: '租客还在等您联系，<u>去看看</u>', tenancyId }],
  [15, { content: '查看与该租客的<u>上一个对话</u>', id: sessionId, error: '该对话已被删除' }],
  [16, { content: '同一房源的<u>另一个对话</u>', sessionId, tenancyId, houseId: '' }],
  [17, '请勿在看房前支付任何费用。'],
  [21, '遇到问题？<u>联系在线客服</u>'],
  [22, { content: '完善房源信息，推荐更精准。<u>去完善</u>', flag: 'HouseList?from=Chat' }],
]
