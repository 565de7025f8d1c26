import { computed, watch } from 'vue'
import type { ContactPrice } from '@/common/api/records/coin'
import { useAnswer } from '@/common/utils/useAnswer'
import { useApp } from '@/useApp'
import { useEvent } from '@/events'
import { types_mu } from '@/store'

export type ContactPriceRecord = ReturnType<typeof useContactPrice>

/** What a contact costs and what the user has left, as the server told last. */
export function useContactPrice() {
  const { api, $store } = useApp()
  const price = useAnswer(api.GetPrice)
  const keepBalance = ({ balance }: ContactPrice) => $store.commit(types_mu.UPDATECACHEVB, balance)

  function setPrice(told: ContactPrice) {
    price.set(told)
    keepBalance(told)
  }
  async function refreshVb() {
    if (await price.load()) keepBalance(price.data!)
  }
  useEvent('refreshVb', () => void refreshVb())
  watch(
    () => $store.state.cacheVb,
    (balance) => {
      if (price.data && price.data.balance !== balance) price.data = { ...price.data, balance }
    },
  )
  return { vbprice: computed(() => price.data), hasFailed: computed(() => price.hasFailed), setPrice, refreshVb }
}
