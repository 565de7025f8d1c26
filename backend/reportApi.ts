import { randomUUID } from 'node:crypto'
import type { Handlers } from '../src/common/api/routes.ts'
import { refuse } from './answer.ts'
import { now } from './time.ts'
import { sameId } from './ids.ts'
import type { Person, World } from './world.ts'

/** By whom the report is about: renters, landlords. */
const reasons = {
  1: ['虚假求租', '骚扰他人', '发布广告', '言语不文明', '其他'],
  2: ['虚假房源', '收取不合理费用', '骚扰他人', '言语不文明', '其他'],
}

export const reportApi = (world: World): Handlers<Person> => ({
  GetReportContentByType: ({ args: [about] }) => reasons[about].map((content, index) => ({ id: index + 1, content })),
  GetReportRecord: ({ data: { targetUserId, type }, user }) =>
    world.reports.some(
      (report) =>
        report.reporterId === user.id && sameId(report.targetId, targetUserId) && report.type === Number(type),
    ),
  CreateReport({ data, user }) {
    if (!data.content) refuse(400, '请填写举报原因')
    world.reports.unshift({ ...data, id: randomUUID(), reporterId: user.id, addDate: now() })
  },
})
