/** A dialog that only tells or asks. */
export interface Notice {
  title?: string
  text?: string
  /** A text of the server, with markup. */
  html?: string
  /** Under the text, smaller. */
  note?: string
  tip?: string
  confirm?: string
  /** Without it there is one button. */
  cancel?: string
  /** A tap beside it does nothing. */
  mustConfirm?: boolean
  sure?: () => unknown
}

const understood = '好的 ，我知道了'
export const notices = {
  closeDialogTip: {
    title: '结束对话',
    text: '对方将无法再向您发送任何消息，您也无法再联系到对方。',
    confirm: '确认结束对话',
    cancel: '取消',
  },
  repeatReport: { text: '您已成功举报，请勿重复提交！', confirm: '好的' },
  resendTip: { text: '是否重发该消息？', confirm: '重发', cancel: '取消' },
  resending: { text: '正在重发，请稍后', confirm: '知道了' },
  resendError: { text: '重发失败！请检查您的网络', confirm: '知道了' },
  sensitiveWord: { tip: '做个文明、守法的好公民', confirm: understood, mustConfirm: true },
  cannotListen: { text: '房源要符合租客要求才能聆听录音喔！', confirm: understood },
  copyResult: { text: '已为您复制了联系方式 !\n为提高签约机率，请不要在深夜联系喔 !', mustConfirm: true },
  editHouseTip: {
    text: '租客总是不回复？试试填写更准确的\n房源讯息，让推送更精准吧!',
    confirm: '立即前往编辑',
    cancel: understood,
  },
  transferTip: { note: '您和该租客的聊天记录也已转至该同事', confirm: '好的', mustConfirm: true },
} satisfies Record<string, Notice>
