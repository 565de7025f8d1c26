import type { Pager } from '../src/common/api/records/common.ts'
import { refuse } from './answer.ts'
import { answers } from './answers.ts'
import { sameId } from './ids.ts'
import { pageOf } from './paging.ts'
import { perWorld } from './perWorld.ts'
import { createReports } from './sample/records.ts'
import { now } from './time.ts'
import type { Person, World } from './world.ts'

/** By whom the report is about: renters, landlords. */
const reasons = {
  1: ['虚假求租', '骚扰他人', '发布广告', '言语不文明', '其他'],
  2: ['虚假房源', '收取不合理费用', '骚扰他人', '言语不文明', '其他'],
}

/** The newest first. */
const reports = perWorld(createReports)

export const reportApi = (world: World) => {
  function ownPage(user: Person, pager: Pager, isDeleted: boolean) {
    const own = reports(world).filter(({ reporterId, delTime }) => reporterId === user.id && !!delTime === isDeleted)
    const { result, total } = pageOf(own, pager)
    return {
      result: result.map(({ id, type, content, addDate, delTime }) => ({ id, type, content, addDate, delTime })),
      total,
    }
  }
  return answers({
    GetReportContentByType: ({ args: [about] }) => reasons[about].map((content, index) => ({ id: index + 1, content })),
    GetReportRecord: ({ data: { targetUserId, type }, user }) =>
      reports(world).some(
        (report) =>
          report.reporterId === user.id && sameId(report.targetId, targetUserId) && report.type === Number(type),
      ),
    CreateReport({ data: { content, targetId, type }, user }) {
      if (!content) refuse(400, '请填写举报原因')
      const known = { content, targetId, type, reporterId: user.id, addDate: now() }
      reports(world).unshift({ id: String(10_270_101 + reports(world).length), ...known })
    },
    GetMyReportRecord: ({ data: pager, user }) => ownPage(user, pager, false),
    GetRemovedReportRecord: ({ data: pager, user }) => ownPage(user, pager, true),
    RemoveReportRecordById({ args: [id], user }) {
      const report = reports(world).find((one) => one.id === id && one.reporterId === user.id && !one.delTime)
      ;(report ?? refuse(400, '记录不存在或已被删除')).delTime = now()
    },
  })
}
