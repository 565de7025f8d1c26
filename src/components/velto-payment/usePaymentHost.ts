import { nextTick, watch, type Ref } from 'vue'
import { paymentToResume } from '@/app/pendingLink'
import { onShow, usePage } from '@/platform/pages'
import { useApp } from '@/useApp'
import type { Channel, PayableOrder } from './usePayment'

interface PaymentPart {
  close(): void
  closePopup(name: 'paymentTip'): void
  allowRequest(): void
  payment(channel: Channel, begun?: PayableOrder): Promise<void>
}
type Link = NonNullable<ReturnType<typeof paymentToResume>>

/**
 * What each page does for the payment in it: a payment that never ended holds up nothing once the page is back, and one
 * that a link hands to the app goes on here, by Alipay. `resume` is for a link that was there before the page was ready.
 */
export function usePaymentHost(
  part: Readonly<Ref<PaymentPart | null>>,
  isWanted: (link: Link) => boolean = () => true,
  onResume?: (link: Link) => void,
) {
  const app = useApp()
  const page = usePage()
  onShow(() =>
    nextTick(() => {
      part.value?.closePopup('paymentTip')
      part.value?.close()
      part.value?.allowRequest()
    }),
  )
  function resume() {
    const link = page.shown ? paymentToResume(app) : undefined
    if (!link || !isWanted(link) || !part.value) return
    onResume?.(link)
    void part.value.payment(2, link)
  }
  watch(() => app.$store.state.argument, resume)
  return { resume }
}
