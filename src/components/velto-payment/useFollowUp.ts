import type { OrderType } from '@/common/api/records/coin'
import { useApp } from '@/useApp'
import { types_ac } from '@/store'
import { useLater } from '@/utils/useLater'
import type { PaymentRun } from './usePayment'

interface FollowUpHost {
  /** The path of the page that shows the payment, and how many renters it buys. */
  path(): string
  renters(): number | string
  /** Shows that the server decides, until the function that it answers is called. */
  decide(title: string): () => void
  showCoins(count: string): void
  finishPay(): void
  /** The renter was taken while the money was on its way. */
  tooLate(): void
  /** Nobody knows yet whether the money has arrived. */
  recheck(run: PaymentRun): void
}

/** What an order brings once it is paid. */
export function useFollowUp(host: FollowUpHost) {
  const { api, events, phone, storage, $router, $store, $utils } = useApp()
  const later = useLater()

  /** The requests whose deposit is paid, while the server has not told what came of it. */
  const settling = new Set<string>()

  function receiveCoins({ orderCode, vbNum }: PaymentRun) {
    events.emit('refreshVb')
    const stored = storage.get('velto_vbInfo')
    const count = Number(vbNum) || (stored && stored.orderCode === orderCode && Number(stored.vbNum))
    if (count) host.showCoins($utils.numFormat(count))
  }
  function receiveRenters() {
    void phone.native.toast(`已获得${host.renters()}位租客推送`, { icon: 'none', duration: 3500 })
    host.finishPay()
    later(1000, () => {
      if (host.path() === '/pages/Resource/House/HouseList') events.emit('republish')
      if (host.path() === '/pages/Main/Index?tabIndex=Match') events.emit('refreshMatch')
    })
  }
  async function openConversation(run: PaymentRun) {
    const decided = host.decide('处理中...')
    if (run.tenancyId) settling.add(run.tenancyId)
    const check = api.CheckCashPledgeSessionExistv2({ orderCode: run.orderCode, firstRequest: true })
    events.emit('refreshHome', true)
    try {
      const { payResultCompleted, existSession } = await check
      if (!payResultCompleted) host.recheck(run)
      else if (!existSession) host.tooLate()
      else {
        void $store.dispatch(types_ac.GETUSERINFO)
        void $router.push('Chat', { id: run.sessionId ?? '', index: 0 })
      }
    } catch (error) {
      const { userInfo } = $store.state
      const log = `APP保证金联系租客：用户编号：${userInfo ? userInfo.code : ''},sessionId:${run.sessionId}, err:${JSON.stringify(error)}`
      void api.WriteLog({ log })
      host.recheck(run)
    } finally {
      decided()
      settling.delete(run.tenancyId ?? '')
    }
  }
  const byType: Record<OrderType, (run: PaymentRun) => unknown> = {
    1: receiveCoins,
    2: openConversation,
    3: receiveRenters,
  }
  return {
    followUp: (run: PaymentRun) => void byType[run.orderType]?.(run),
    isSettling: (tenancyId: string) => settling.has(tenancyId),
    /** Keeps the count for a payment that goes on after a restart. */
    keepCoins: (orderCode: string, vbNum: number | string) => storage.set('velto_vbInfo', { orderCode, vbNum }),
  }
}
