import { computed, watch, type Ref } from 'vue'
import type { AppContext } from '@/context'
import type { PendingMessage } from '@/store'
import { isOnItsWay } from './outbox'

/** Reports each message that was on its way and has failed, but not what was written in it. */
export function reportFailures(app: AppContext, waiting: Readonly<Ref<readonly PendingMessage[]>>) {
  const { api, phone, root, $store, $version } = app
  const { state } = $store
  const onTheirWay = computed(() => waiting.value.filter((message) => isOnItsWay(state, message)))

  function report({ id, type, addDate }: PendingMessage) {
    const { platform, system } = phone.system
    const record = {
      ...{ platform, system, version: $version, userCode: state.userInfo ? state.userInfo.code : '' },
      content: { id, type, addDate },
      networkType: phone.network.type(),
      networkStatus: state.networkStatus,
      websocketStatus: state.websocketStatus,
      reconnectionCounts: root.globalData.socketWatcher?.reconnectionCounts,
    }
    void api.WriteLog({ log: `messageSendFail: ${JSON.stringify(record)}` })
  }
  watch(onTheirWay, (now, before) => {
    const isFailed = ({ id }: PendingMessage) =>
      waiting.value.some((one) => one.id === id) && !now.some((one) => one.id === id)
    before.filter(isFailed).forEach(report)
  })
}
