const LAST_ITEM =
  '所有用户在本网站提供的与其他人交流等的服务中发布的所有信息都有可能成为公开信息，且【Velto】不对此类信息的公开负责。因此，请每位用户在与他人的交流中公开个人信息前谨慎考虑。'
const INDENT = '&ensp;'.repeat(3)
const CANCELLATION = [
  '6. 用户可以于本平台透过以下途径进行帐号注销：',
  `${INDENT}6.1 我的 &gt; 设置(右上角图标) &gt; 注销账号；`,
  `${INDENT}6.2 我的 &gt; 在线客服；`,
]

/** The privacy policy with one more item, on how to cancel the account. */
export const withCancellation = (policy: string) =>
  policy.replace(new RegExp(`. ${LAST_ITEM}`, 'g'), [`. ${LAST_ITEM}`, ...CANCELLATION, ''].join('<br />'))
