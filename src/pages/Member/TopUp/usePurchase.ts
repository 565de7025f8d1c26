import { nextTick, reactive } from 'vue'
import type { NewCoinOrder } from '@/common/api/records/coin'
import { catchMixin } from '@/common/utils/catchMixin'
import { useApp } from '@/useApp'
import { originOf } from './origins'
import { useAppleShop } from './useAppleShop'
import type { Catalog } from './useCatalog'

const deliveryPhone = /^(\+?86)?1((3\d|4[579]|5[0-35-9]|6[2567]|7[0-35-9]|8\d|9[0135-9])\d{8}|74(0\d|1[0-2]|9\d)\d{6})$/
const blank = { receiver: '', receiverPhone: '', receiverAddress: '' }

interface Popups {
  openDelivery(): void
  closeDelivery(): void
  openPayment(): void
}

/** Makes an order of what is chosen, and hands it to whoever takes the money. */
export function usePurchase(catalog: Catalog, popups: Popups) {
  const { api, phone, storage, isIos } = useApp()
  const { openError, task } = catchMixin()
  const apple = useAppleShop(() => catalog.lists.schemes)
  const delivery = reactive({ ...blank })
  /** What is being paid: it stays as it was ordered, whatever is chosen next. */
  const order = reactive({ code: '', price: 0, coins: 0 })
  const createOrder = task(api.CreateVbOrder)

  const gapOf = ({ receiver, receiverPhone, receiverAddress }: typeof delivery) => {
    if (!receiver.trim()) return '收件人不能为空！'
    if (!deliveryPhone.test(receiverPhone)) return '请输入正确的手机号码！'
    return receiverAddress.trim() ? '' : '收货地址不能为空！'
  }
  /** The pay button: goods need an address first. */
  function pay() {
    if (catalog.scheme.value) return buy()
    if (catalog.goods.value) return popups.openDelivery()
    void phone.native.toast('请先选择购买方案', { icon: 'none' })
  }
  async function buy() {
    const { scheme, goods, coins, promotion, option, places } = catalog
    const [chosen, item] = [scheme.value, goods.value]
    const bought = chosen ?? item
    if (!bought || createOrder.isBusy) return
    const gap = item && gapOf(delivery)
    if (gap) return openError({ desc: gap, type: 2 })
    if (isIos && chosen?.price === 1 && apple.products.value.length) return // Apple has no such price
    catalog.keepChoice()
    const paid = { price: bought.price, coins: coins.value }
    const choice = places.value
    const wanted: NewCoinOrder = {
      typeId: bought.id,
      activityOptionId: promotion.value && option.value?.optionId,
      origin: originOf(storage.get('TopupOrigin')),
      ...(item && delivery),
    }
    const created = await createOrder(wanted)
    if (item) popups.closeDelivery()
    if (!created) return
    const code = created.data
    if (chosen && catalog.lists.goods.length) return apple.buy(chosen, code)
    Object.assign(order, { ...paid, code })
    storage.set('curIndex', choice)
    await nextTick() // the payment has it, too
    popups.openPayment()
  }
  return { delivery, order, pay, buy, lookUp: apple.lookUp, forgetDelivery: () => Object.assign(delivery, blank) }
}
