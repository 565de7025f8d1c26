/** What WeChat's own server tells the app of somebody who has signed in there. It speaks no envelope. */
export function answerWeChat(asked: URLSearchParams) {
  const openid = asked.get('openid')
  if (!asked.get('access_token') || !openid) return Response.json({ errcode: 41001, errmsg: 'access_token missing' })
  return Response.json({
    openid,
    unionid: `${openid}-unionid`,
    nickname: '微信用户',
    city: '深圳',
    sex: 2,
    headimgurl: '',
  })
}
