import { reactive } from 'vue'
import type { DayCounts, RemovedHouseQuery, RemovedHouseRecord } from '@/common/api/records/house'
import { useSearchedHouses } from '@/components/house-record/useSearchedHouses'
import { useApp } from '@/useApp'

/** All records, those of removed houses, those of edited ones. */
export type Tab = RemovedHouseQuery['type']
type Count = 'allCount' | 'removeCount' | 'editCount'

/** The houses that were removed or edited, as they were before. */
export function useRemovedHouses() {
  const { api } = useApp()
  const state = reactive<{ currentStatistics: Tab; summary: Record<Count, number>; timeLineOfHouse: DayCounts }>({
    currentStatistics: 0,
    summary: { allCount: 0, removeCount: 0, editCount: 0 },
    timeLineOfHouse: { todayCount: 0, yesterdayCount: 0, earlierCount: 0 },
  })
  const listing = useSearchedHouses<RemovedHouseRecord>({
    async ask(pager, keyword) {
      if (keyword) {
        const houses = await api.GetRemovedHouseList({ pager, keyword, type: 0 })
        return { houses, take: () => (state.currentStatistics = 0) }
      }
      const page = await api.GetRemovedHouseListV2({ pager, keyword, type: state.currentStatistics })
      return {
        houses: page.houses,
        take() {
          if (page.needRefreshSummary) state.summary = page.summary
          if (page.needRefreshSummaryByDay) state.timeLineOfHouse = page.summaryByDay
        },
      }
    },
  })
  return {
    ...listing,
    state,
    switchStatistics(tab: Tab) {
      if (tab === state.currentStatistics) return
      state.currentStatistics = tab
      listing.startOver()
    },
  }
}
