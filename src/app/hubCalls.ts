import type { NoticedTenant } from '@/common/api/records/matching'
import { createCallQueue } from '@/common/utils/hub/useHubCalls'
import type { AppContext } from '@/context'
import { types_ac, types_mu } from '@/store'

/** How high above the bottom edge a notice of the Match tab rests, in responsive units. */
const GONE_HEIGHT = 236
const CHANGED_HEIGHT = 196

/** Follows the calls of the server that concern the whole app, whatever page is open. Once, at launch. */
export function hearServerCalls(app: AppContext) {
  const { commit } = app.$store

  function addNotice(
    { avatar, name, nickName, time }: NoticedTenant,
    id: string,
    content: string,
    height = CHANGED_HEIGHT,
  ) {
    const moveDistance = `${app.$utils.up2rpx(height, true)}px`
    commit(types_mu.ADDRECEIVEMATCHMESSAGE, {
      id,
      avatar,
      name: name ?? nickName,
      time,
      content,
      moveDistance,
      status: false,
    })
  }
  function loseMatch(tenant: NoticedTenant, id: string, content: string) {
    commit(types_mu.UPDATENEWMATCHCOUNT, app.$store.state.newMatchCount - 1)
    addNotice(tenant, id, content, GONE_HEIGHT)
  }
  const changeMatch = ([tenant, id]: [NoticedTenant & { isDelTenant: boolean }, string]) =>
    addNotice(tenant, id, tenant.isDelTenant ? '被别人联系了' : '更新了求租讯息')

  async function refreshUserInfo() {
    const { state } = app.$store
    const { role } = state
    await app.$store.dispatch(types_ac.GETUSERINFO, () => {
      if (state.role === role) commit(types_mu.UPDATEISREFRESHCHATLIST, true)
    })
  }

  const queue = createCallQueue(app, {
    RefreshUserInfo: refreshUserInfo,
    AddMatchTenancy([, ...ids]) {
      void app.root.countMatches()
      if (ids.length) app.api.ReadBubbleMessage({ ids }).catch(() => {})
    },
    RefuseToContact: ([tenant, id]) => loseMatch(tenant, id, '拒绝了您的联系'),
    CancelTenancy: ([tenant, id]) => loseMatch(tenant, id, '取消了求租'),
    RemoveMatchingTenant: changeMatch,
    DeleteMatchTenantSameRole: changeMatch,
    DeleteOverdueTenant: ([tenant, id]) => addNotice(tenant, id, '求租超时消失'),
  })
  app.events.on('receiveMessage', ([, calls]) => queue.add(calls.messages))
}
