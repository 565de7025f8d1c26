import type { Role } from '@/common/api/records/common'
import type { UserInfo } from '@/common/api/records/user'
import type { IconName } from '@/components/velto-icons/iconGlyphTable'
import type { Router } from '@/router'

export interface MenuCell {
  title: string
  icon: Extract<IconName, `profile-${string}`>
  /** A page, a portal in the system's browser, or the settings of conversations. */
  opens: ((router: Router) => unknown) | 'pms' | 'ts' | 'chat'
}
type Flags = Partial<UserInfo>

const help: MenuCell = {
  title: '帮助与反馈',
  icon: 'profile-question',
  opens: ({ push }) => push('Agreements', { target: 'question', from: 'Index' }),
}
const chances: MenuCell = {
  title: '合作与机会',
  icon: 'profile-bulb',
  opens: ({ push }) => push('Opportunities'),
}
const service: MenuCell = {
  title: '在线客服',
  icon: 'profile-staff',
  opens: ({ push }) => push('CustomerService'),
}
const talks: MenuCell = { title: '对话设置', icon: 'profile-robot', opens: 'chat' }
const reports: MenuCell = { title: '举报纪录', icon: 'profile-report', opens: ({ push }) => push('Reported') }
const certification: MenuCell = {
  title: '企业认证',
  icon: 'profile-peoples',
  opens: ({ push }) => push('Certification'),
}
const team: MenuCell = { title: '团队信息', icon: 'profile-peoples', opens: ({ push }) => push('MyTeam') }
const statistics: MenuCell = {
  title: '统计数据',
  icon: 'profile-statistic',
  opens: ({ push }) => push('TeamStatistic'),
}
const houses: MenuCell = {
  title: '房源管理',
  icon: 'profile-houses',
  opens: ({ push }) => push('HouseList', { from: 'Index' }),
}
const seen: MenuCell = { title: '浏览过的房源', icon: 'profile-history', opens: ({ push }) => push('Watched') }
const requests = ({ shareId }: Flags): MenuCell => ({
  title: '求租管理',
  icon: 'profile-list',
  opens: ({ push }) => push('RentingList', shareId ? { shareId } : {}),
})
const portals = ({ hasPromotionSys, hasTeamSys }: Flags): MenuCell[] => [
  ...(hasPromotionSys ? [{ title: '推广系统', icon: 'profile-promotion', opens: 'pms' } as const] : []),
  ...(hasTeamSys ? [{ title: '运营统计', icon: 'profile-team', opens: 'ts' } as const] : []),
]

/** What somebody can open on the side that he acts for. A guest has no flags. */
export function menusFor(role: Role, user: Flags = {}): MenuCell[] {
  const bySide: Record<Role, MenuCell[]> = {
    0: [help, chances, service],
    1: [certification, help, chances, ...portals(user), service],
    2: [requests(user), seen, talks, reports, chances, service, ...portals(user)],
    3: [
      ...[houses, user.isTeam ? team : certification, talks, reports, chances, service],
      ...(user.showTeamStatistics ? [statistics] : []),
      ...portals(user),
    ],
  }
  return bySide[role]
}
