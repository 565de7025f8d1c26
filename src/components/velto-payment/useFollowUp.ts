import type { OrderType } from '@/common/api/records/coin'
import { useApp } from '@/useApp'
import { types_ac } from '@/store'
import { useLater } from '@/utils/useLater'
import { usePayments, type PaymentRun } from './payments'
import { tellCoins } from './tellCoins'

interface FollowUpHost {
  /** The path of the page that shows the payment. */
  path(): string
  /** How many renters the order buys; nothing while that is not known. */
  renters(orderCode: string): number | string | undefined
  /** The user still looks at the page that has asked for the payment. */
  isHere(): boolean
  finishPay(): void
  /** The renter was taken while the money was on its way. */
  tooLate(): void
  /** Nobody knows yet whether the money has arrived. */
  recheck(run: PaymentRun): void
}

/** What an order brings once it is paid. The user hears of it wherever he is. */
export function useFollowUp(host: FollowUpHost) {
  const app = useApp()
  const { api, events, phone, storage, $router, $store } = app
  const { isOwn } = usePayments()
  const later = useLater()
  const tell = (text: string) => void phone.native.toast(text, { icon: 'none', duration: 3500 })

  function receiveCoins({ orderCode, vbNum }: PaymentRun) {
    events.emit('refreshVb')
    const stored = storage.get('velto_vbInfo')
    tellCoins(app, Number(vbNum) || (stored && stored.orderCode === orderCode && Number(stored.vbNum)) || 0)
    return true
  }
  function receiveRenters({ orderCode }: PaymentRun) {
    const count = Number(host.renters(orderCode))
    tell(count ? `已获得${count}位租客推送` : '支付成功')
    host.finishPay()
    later(1000, () => {
      if (host.path() === '/pages/Resource/House/HouseList') events.emit('republish')
      if (host.path() === '/pages/Main/Index?tabIndex=Match') events.emit('refreshMatch')
    })
    return true
  }
  async function openConversation(run: PaymentRun) {
    const check = api.CheckCashPledgeSessionExistv2({ orderCode: run.orderCode, firstRequest: true })
    events.emit('refreshHome', true)
    const answer = await check.catch((error) => {
      const { userInfo } = $store.state
      const log = `APP保证金联系租客：用户编号：${userInfo ? userInfo.code : ''},sessionId:${run.sessionId}, err:${JSON.stringify(error)}`
      void api.WriteLog({ log })
    })
    if (!isOwn(run)) return true
    if (!answer?.payResultCompleted) {
      host.recheck(run)
      return false
    }
    if (!answer.existSession) host.tooLate()
    else {
      void $store.dispatch(types_ac.GETUSERINFO)
      if (host.isHere()) void $router.push('Chat', { id: run.sessionId ?? '', index: 0 })
      else tell('支付成功')
    }
    return true
  }
  const byType: Record<OrderType, PaymentRun['followUp']> = {
    1: receiveCoins,
    2: openConversation,
    3: receiveRenters,
  }
  return (run: PaymentRun) => byType[run.orderType](run)
}
