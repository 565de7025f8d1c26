import { ref } from 'vue'
import { useApp } from '@/useApp'
import { useLater } from '@/utils/useLater'

/**
 * The keyword of a list. `search` runs with every change of the text, so that the list shows at once that it loads; its
 * request waits for `typed()`, until the typing has come to a rest.
 */
export function useKeyword(search: () => void) {
  const { $store } = useApp()
  const later = useLater()
  const keyword = ref('')
  let rest: Promise<void> | undefined
  return {
    keyword,
    type(text: string) {
      keyword.value = text
      rest = new Promise((done) => later($store.state.realTimeRequest, done))
      search()
    },
    typed: () => rest,
  }
}
