import { shallowRef, watch } from 'vue'
import type { ContactPrice } from '@/common/api/records/coin'
import { useApp } from '@/useApp'
import { useEvent } from '@/events'
import { types_mu } from '@/store'

export type ContactPriceRecord = ReturnType<typeof useContactPrice>

/** What a contact costs and what the user has left, as the server told last. */
export function useContactPrice(openError: (error: unknown) => void, initial?: ContactPrice) {
  const { api, $store } = useApp()
  const vbprice = shallowRef(initial)

  function setPrice(price: ContactPrice) {
    vbprice.value = price
    $store.commit(types_mu.UPDATECACHEVB, price.balance)
  }
  async function refreshVb() {
    try {
      setPrice(await api.GetPrice())
    } catch (error) {
      openError(error)
    }
  }
  useEvent('refreshVb', () => void refreshVb())
  watch(
    () => $store.state.cacheVb,
    (balance) => {
      if (vbprice.value && vbprice.value.balance !== balance) vbprice.value = { ...vbprice.value, balance }
    },
  )
  return { vbprice, setPrice, refreshVb }
}
