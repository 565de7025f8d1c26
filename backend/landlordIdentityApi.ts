import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { pageOf } from './paging.ts'

const types = [
  { id: 1, name: '个人房东' },
  { id: 2, name: '公寓' },
  { id: 3, name: '地产中介' },
  { id: 4, name: '转租' },
  { id: 6, name: '品牌' },
]
const organisations: Record<number, string[]> = {
  2: ['青禾公寓', '拾光公寓', '里外公寓', '云栖青年社区'],
  3: ['安居找房', '好邻居地产', '南山置业', '家和地产'],
  6: ['青禾', '拾光', '里外'],
}

export const landlordIdentityApi = () =>
  answers({
    GetLandlordIdentityStatus: ({ user }) => ({ isSet: !!user.identity, isShow: !user.identity }),
    GetLandlordIdentityInfo: ({ user }) => ({ types, type: 0, ...user.identity, dayCondition: 0, disable: false }),
    SetLandlordIdentify({ data: { type, names }, user }) {
      if (!types.some(({ id }) => id === type)) refuse(400, '请选择您的出租身份')
      user.identity = { type, names }
      return true
    },
    SearchLandlordIdentityOptions({ data: { keyword, type, pager } }) {
      const named = (organisations[type] ?? []).filter((name) => name.includes(keyword))
      return pageOf(
        named.map((name) => ({ name, headPortrait: '' })),
        pager,
      )
    },
    CloseChagneIdentifyRemind() {},
  })
