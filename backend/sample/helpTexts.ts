import type { Html } from '../../src/common/api/records/common.ts'

const chapters = (name: string, texts: string[]) =>
  `<h3>${name}</h3>${texts.map((text, index) => `<p>${index + 1}. ${text}</p>`).join('')}`

const service = [
  '维途生活为租客和出租人提供信息匹配服务，不参与双方的租赁合同。',
  '您应提供真实、准确的资料，并妥善保管账号和密码。',
  '请勿在看房前支付任何费用。签约前请核实房源和对方的身份。',
  '您可以随时<a href="/cancellation">申请注销账号</a>。',
]
const privacy = [
  '我们只收集提供服务所需的信息，例如您的手机号码、求租意愿和房源资料。',
  '位置、相机、相册和麦克风只在您使用相应功能时读取，详见<a href="/permission">应用权限说明</a>。',
  '地图由第三方SDK提供，详见<a href="https://lbs.qq.com/privacy">地图服务隐私政策</a>。',
  '我们不会向无关的第三方出售或出租您的个人信息。',
  '所有用户在本网站提供的与其他人交流等的服务中发布的所有信息都有可能成为公开信息，且【Velto】不对此类信息的公开负责。因此，请每位用户在与他人的交流中公开个人信息前谨慎考虑。',
]
const permissions = [
  '位置：在地图上显示您附近的地点。',
  '相机和相册：上传房源照片、头像和对话中的图片。',
  '麦克风：录制求租留言和语音消息。',
  '通知：有新消息和新匹配时提醒您。',
]

/** What the help centre says, by module. */
export const helpTexts: Record<number, Html> = {
  1: '<h3>维途生活</h3><p>我们让租房变得简单：租客发布求租，系统匹配附近合适的房源，出租人主动联系。</p>',
  2: '<h3>加入我们</h3><p>我们正在寻找热爱生活、愿意解决难题的伙伴。</p><p>简历请发送至 join@velto.example</p>',
  3: '<h3>商务合作</h3><p>欢迎公寓运营商、中介公司和品牌与我们合作。</p><p>联系邮箱：business@velto.example</p>',
  4: chapters('服务协议', service),
  5: chapters('隐私保护政策', privacy),
  6: chapters('维币用户协议', ['维币用于联系租客等增值服务。', '维币不能提现，也不能转让给其他账号。']),
  7: chapters('应用权限', permissions),
}
