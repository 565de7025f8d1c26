import { shallowRef, watch } from 'vue'
import type { OrderType, Payment, WeChatPayment } from '@/common/api/records/coin'
import { useApp } from '@/useApp'
import { types_mu } from '@/store'

/** WeChat Pay, Alipay */
export type Channel = 1 | 2
export interface PayableOrder {
  orderCode: string
  /** The conversation that a deposit opens, and the request that it is for. */
  sessionId?: string
  tenancyId?: string
  /** The coins that it buys. */
  vbNum?: number | string
}
/** One attempt to pay. It keeps its order, whatever the host shows meanwhile. */
export interface PaymentRun extends PayableOrder {
  orderType: OrderType
  paymentWay: 3 | 5
  isFollowedUp?: boolean
}

interface PaymentHost {
  onStart(): void
  /** The service has taken over, or the attempt has ended. */
  closePopups(): void
  /** Once for each payment. */
  onPaid(run: PaymentRun): void
  openError(error: unknown): void
}
/** WeChat's SDK takes no more of the signature. */
const SIGN_LENGTH = 30

const weChatOrder = ({ appId, nonceStr, partnerId, prepayId, timestamp, sign, ...order }: WeChatPayment) => ({
  appid: appId,
  noncestr: nonceStr,
  package: order.package,
  partnerid: partnerId,
  prepayid: prepayId,
  timestamp: Number(timestamp),
  sign: sign.slice(0, SIGN_LENGTH),
})
export const queryOf = ({ paymentWay, orderCode, orderType }: Payment): Payment => ({
  paymentWay,
  orderCode,
  orderType,
})

/** Pays orders through the apps of the two services, one at a time. */
export function usePayment({ onStart, closePopups, onPaid, openError }: PaymentHost) {
  const { api, phone, storage, $store } = useApp()
  const { state, commit } = $store
  let inFlight: PaymentRun | undefined
  /** The attempt that no service has taken over yet. A newer one makes it void, and so does giving it up. */
  const preparing = shallowRef<PaymentRun>()

  /** Both the service and the return to the app may tell of one payment. */
  function paid(run: PaymentRun) {
    if (run.isFollowedUp) return
    run.isFollowedUp = true
    onPaid(run)
  }
  /** Takes away what shows that it is under way, unless that is another payment by now. */
  function hide(run: PaymentRun) {
    if (!inFlight || inFlight === run) closePopups()
  }

  async function request(run: PaymentRun) {
    const fingerId = storage.get('currentFingerId') ?? ''
    const order = await api.PaymentOrder({ ...queryOf(run), fingerId })
    if (preparing.value !== run) return
    preparing.value = undefined
    inFlight = run // also when the user was away for a moment
    if (run.paymentWay === 3) closePopups()
    const outcome = await (
      typeof order === 'string'
        ? phone.payment.request('alipay', order)
        : phone.payment.request('wxpay', weChatOrder(order))
    ).catch(() => undefined)
    hide(run)
    if (!outcome) {
      if (!run.isFollowedUp)
        void phone.native.toast('支付失败', { image: '/static/imgs/icon_fb_incorrect.png', duration: 3500 })
    } else if (run.paymentWay === 3 || outcome.message === 'requestPayment:ok') {
      api.QueryOrder(queryOf(run)).catch(() => {})
      paid(run)
    }
  }
  async function pay(run: PaymentRun) {
    if (inFlight?.orderCode === run.orderCode) return
    inFlight = preparing.value = run
    onStart()
    try {
      await request(run)
    } catch (error) {
      if (preparing.value === run) {
        preparing.value = undefined
        hide(run)
        openError(error)
      }
    }
    if (inFlight === run) inFlight = undefined
    if (run.paymentWay === 5 && state.argument.path) commit(types_mu.CLEARARGUMENT)
  }

  async function checkOnReturn(run: PaymentRun) {
    if (await api.QueryOrder(queryOf(run)).catch(() => false)) paid(run)
  }
  watch(
    () => state.appStatus,
    (status) => {
      if (status === 'show' && inFlight) void checkOnReturn(inFlight)
    },
    { flush: 'sync' }, // before the page that comes back lets go of the payment
  )
  return {
    pay,
    preparing,
    /** The user has turned away before a service has taken over. */
    giveUp() {
      if (inFlight === preparing.value) inFlight = undefined
      preparing.value = undefined
    },
    /** A payment that never ended stops no other one. */
    allowRequest: () => void (inFlight = undefined),
  }
}
