import { ref } from 'vue'
import { useLater } from '@/utils/useLater'

/** A card that goes slides away first. Its list has the class `removing` meanwhile, and the card `leaving`. */
export function useSlidingAway(remove: (id: string) => void, ms = 500) {
  const later = useLater()
  /** The card that slides now. */
  const leaving = ref('')
  function slideAway(id: string) {
    leaving.value ||= id
    later(ms, () => {
      remove(id)
      if (leaving.value === id) leaving.value = ''
    })
  }
  return { leaving, slideAway }
}
