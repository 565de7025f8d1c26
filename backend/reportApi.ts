import { randomUUID } from 'node:crypto'
import type { DateTime } from '../src/common/api/records/common.ts'
import type { NewReport } from '../src/common/api/records/user.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { sameId } from './ids.ts'
import { perWorld } from './perWorld.ts'
import { now } from './time.ts'
import type { World } from './world.ts'

/** By whom the report is about: renters, landlords. */
const reasons = {
  1: ['虚假求租', '骚扰他人', '发布广告', '言语不文明', '其他'],
  2: ['虚假房源', '收取不合理费用', '骚扰他人', '言语不文明', '其他'],
}

interface Report extends NewReport {
  id: string
  reporterId: string
  addDate: DateTime
}
/** The newest first. */
const reports = perWorld((): Report[] => [])

export const reportApi = (world: World) =>
  answers({
    GetReportContentByType: ({ args: [about] }) => reasons[about].map((content, index) => ({ id: index + 1, content })),
    GetReportRecord: ({ data: { targetUserId, type }, user }) =>
      reports(world).some(
        (report) =>
          report.reporterId === user.id && sameId(report.targetId, targetUserId) && report.type === Number(type),
      ),
    CreateReport({ data, user }) {
      if (!data.content) refuse(400, '请填写举报原因')
      reports(world).unshift({ ...data, id: randomUUID(), reporterId: user.id, addDate: now() })
    },
  })
