import { chatNotices, type Notice } from '@/components/chat-frame/notices'

const understood = '好的 ，我知道了'
export const notices = {
  ...chatNotices,
  closeDialogTip: {
    title: '结束对话',
    text: '对方将无法再向您发送任何消息，您也无法再联系到对方。',
    confirm: '确认结束对话',
    cancel: '取消',
  },
  repeatReport: { text: '您已成功举报，请勿重复提交！', confirm: '好的' },
  cannotListen: { text: '房源要符合租客要求才能聆听录音喔！', confirm: understood },
  copyResult: { text: '已为您复制了联系方式 !\n为提高签约机率，请不要在深夜联系喔 !', mustConfirm: true },
  editHouseTip: {
    text: '租客总是不回复？试试填写更准确的\n房源讯息，让推送更精准吧!',
    confirm: '立即前往编辑',
    cancel: understood,
  },
  transferTip: { note: '您和该租客的聊天记录也已转至该同事', confirm: '好的', mustConfirm: true },
} satisfies Record<string, Notice>
