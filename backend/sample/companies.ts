import type { Company } from '../../src/common/api/records/team.ts'

export const companies: Company[] = [
  { companyName: '深圳市安居找房科技有限公司', regNo: '91440300MA5EXAMP0K' },
  { companyName: '深圳市安居找房房地产经纪有限公司南山科技园分公司', regNo: '91440300MA5EXAMP1H' },
  { companyName: '广州安居找房网络技术有限公司', regNo: '91440101MA5EXAMP2F' },
  { companyName: '上海安居找房公寓管理有限公司', regNo: '91310000MA1EXAMP3D' },
  { companyName: '深圳市青禾公寓管理有限公司', regNo: '91440300MA5QHGY08B' },
  { companyName: '深圳市青禾长租公寓投资有限公司', regNo: '91440300MA5QHCT16A' },
  { companyName: '深圳市拾光里外酒店公寓管理有限公司', regNo: '91440300MA5QGLW24X' },
  { companyName: '深圳市南山置业地产经纪有限公司', regNo: '91440300MA5NRHY32T' },
  { companyName: '好邻居（深圳）房地产经纪有限公司', regNo: '91440300MA5HLNJ40R' },
]
