import type { Component } from 'vue'
import type { PageRow } from './platform/pages/index.ts'

interface AppPage extends PageRow {
  title: string
  /** The page has a title bar of the phone's own, in this colour, with white text. */
  titleBar?: string
  /** The colour of the text in the status bar while the page shows. */
  statusBar: 'dark' | 'light'
  /** The page gives way to the keyboard. */
  resizesForKeyboard: boolean
}

// A page is built when its file stands at its path. Parts of a page stand one folder deeper; the main page's tabs do not.
const files = import.meta.glob<{ default: Component }>([
  './pages/*/*.vue',
  './pages/Resource/*/*.vue',
  '!./pages/*/{Home,Match,ChatList,Profile}.vue',
])
const standIn = () => import('./pages/NotOpenYet.vue')

function page(path: string, title: string, settings: Partial<AppPage> = {}): AppPage {
  const name = path === '/pages/Common/Pms' ? 'PMS' : path.split('/').pop()!
  const view = files[`.${path}.vue`] ?? standIn
  return { name, path, title, view, statusBar: 'dark', resizesForKeyboard: false, ...settings }
}

/** All pages of the app. */
export const pages: readonly AppPage[] = [
  page('/pages/Main/Index', '维途生活（Velto）- 懒人的租房神器', { bounces: false, reachBottom: 60 }),
  page('/pages/Main/Authorized', ''),
  page('/pages/Common/h5auth', ''),
  page('/pages/Main/Cityselect', '选择城市', { opening: 'bottom', bounces: false }),
  page('/pages/Common/Alipay', '支付宝'),
  page('/pages/Common/AppDownload', 'App下载'),
  page('/pages/Common/BusinessShow', '查看偏好区域'),
  page('/pages/Common/MapShow', '查看位置', { titleBar: '#f66565' }),
  page('/pages/Common/Mappoints', '选择位置', { scrolls: false, bounces: false, titleBar: '#333333' }),
  page('/pages/Common/Mappoint', '选择位置', { scrolls: false, bounces: false }),
  page('/pages/Common/Mapserra', '选择位置', { scrolls: false, bounces: false }),
  page('/pages/Common/Pms', '推广系统', { scrolls: false, bounces: false, titleBar: '#333333' }),
  page('/pages/Common/Crop', '图片截取'),
  page('/pages/Chatroom/AiHelper', '系统助手', { bounces: false }),
  page('/pages/Chatroom/Chat', '当前对话', { bounces: false, resizesForKeyboard: true }),
  page('/pages/Common/ChatUrl', '', { scrolls: false, bounces: false, titleBar: '#333333' }),
  page('/pages/Chatroom/ChatRecord', '搜索对话', { opening: 'none', scrolls: false }),
  page('/pages/Chatroom/ChatRecord_Contact', '搜索联系人'),
  page('/pages/Chatroom/ChatRecord_Records', '搜索更多对话'),
  page('/pages/Chatroom/ChatRecord_Records_More', '更多对话记录'),
  page('/pages/Chatroom/Comlang', '管理常用语'),
  page('/pages/Chatroom/CustomerService', '在线客服', { bounces: false, resizesForKeyboard: true }),
  page('/pages/Member/Record', '我的维币', { bounces: false, statusBar: 'light' }),
  page('/pages/Member/Certification', '企业认证'),
  page('/pages/Member/CertApply', '上传资料'),
  page('/pages/Member/Opportunities', '合作与机会'),
  page('/pages/Member/Info', '个人资料'),
  page('/pages/Member/Login', '登录', { opening: 'bottom' }),
  page('/pages/Member/TopUp', '购买维币'),
  page('/pages/Member/Mission', '任务中心', { bounces: false }),
  page('/pages/Member/SetPwd', '设置密码'),
  page('/pages/Member/InfoChange', '修改密码'),
  page('/pages/Member/WxPayResult', '微信支付结果'),
  page('/pages/Member/WxPayResult_Promptly', '微信快捷支付'),
  page('/pages/Member/Reported', '举报纪录'),
  page('/pages/Member/Watched', '浏览过的房源'),
  page('/pages/Team/TeamStatistic', '统计数据'),
  page('/pages/Resource/House/AddHouse', '录入房源（精确）', { bounces: false }),
  page('/pages/Resource/House/AddHouse_pc', '新增房源PC'),
  page('/pages/Resource/House/EasyLease', '录入房源（简易）', { bounces: false }),
  page('/pages/Resource/House/HouseList', '房源管理', { reachBottom: 54 }),
  page('/pages/Resource/House/HouseRemoveList', '删除/编辑房源记录', { reachBottom: 54 }),
  page('/pages/Resource/House/HouseInfo', '房源详情', { scrolls: false }),
  page('/pages/Resource/House/RentalStatus', '设置出租身份'),
  page('/pages/Resource/House/RentalList', '设置所属'),
  page('/pages/Resource/Tenancy/RentingList', '求租管理', { reachBottom: 57 }),
  page('/pages/Resource/Tenancy/RentingInfo', '求租信息', { scrolls: false }),
  page('/pages/Resource/Tenancy/AddRenting', '我要租房', { bounces: false }),
  page('/pages/Settings/Setting', '设置'),
  page('/pages/Settings/PushNotice', '新消息通知'),
  page('/pages/Settings/Privacy', '隐私保护政策'),
  page('/pages/Settings/BlackList', '黑名单', { bounces: false }),
  page('/pages/Settings/Feedbacks', '我的反馈', { reachBottom: 70 }),
  page('/pages/Settings/Agreements', '协议'),
  page('/pages/Settings/Cancellation', '注销账号须知'),
  page('/pages/Settings/Links', '第三方SDK', { scrolls: false, bounces: false, titleBar: '#333333' }),
  page('/pages/Settings/About', '关于版本', { bounces: false }),
  page('/pages/Team/MyTeam', '团队信息', { reachBottom: 54 }),
  page('/preview-image', '', {
    view: () => import('./components/images-preview/PreviewPage.vue'),
    opening: 'none',
    scrolls: false,
    statusBar: 'light',
  }),
]
export const pageTitle = (name: string) => pages.find((row) => row.name === name)?.title ?? ''
