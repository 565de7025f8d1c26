import { computed, reactive } from 'vue'
import { catchMixin } from '@/common/utils/catchMixin'
import { formatDate } from '@/common/utils/commonJs'
import type { TenancyItem } from '@/common/api/records/tenancy'
import { useApp } from '@/useApp'
import { published } from './useHomeFeed'

/** The other requests of a renter, one of which is shown: those of the feed (1), or that houses of the user fit (2). */
export function useRenterRequests(pageType: () => 1 | 2) {
  const { api } = useApp()
  const { openError, mask } = catchMixin()
  const state = reactive({ tenancyOtherInfo: [] as TenancyItem[], currentOtherIndex: 0 })
  const dated = (other: TenancyItem) =>
    pageType() === 2 ? { ...other, addDate: formatDate(other.addDate, true) } : published(other)
  let asked = 0

  /** Answers whether they are there to be shown. The first of the marked ones is shown first. */
  async function load({ id, user }: TenancyItem, marked: readonly string[] = []) {
    const mine = ++asked
    const unmask = mask()
    try {
      const others = await api.GetOtherTenancies(user.id, { excludedId: id, pageType: pageType() })
      if (mine !== asked) return false
      state.tenancyOtherInfo = others.map((other) => ({ ...dated(other), user }))
      state.currentOtherIndex = Math.max(
        0,
        others.findIndex((other) => marked.includes(other.id)),
      )
      return true
    } catch (error) {
      if (mine === asked) openError(error)
      return false
    } finally {
      unmask()
    }
  }
  return { state, load, current: computed(() => state.tenancyOtherInfo[state.currentOtherIndex]) }
}
