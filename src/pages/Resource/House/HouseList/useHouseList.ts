import { reactive, watch } from 'vue'
import type { DayCounts, HouseCard, HouseListQuery } from '@/common/api/records/house'
import { useSearchedHouses } from '@/components/house-record/useSearchedHouses'
import { useApp } from '@/useApp'
import { useCityMenu } from './useCityMenu'

/** All houses, one's own, those of all colleagues, those of some. */
export type Tab = HouseListQuery['type']
interface ListState {
  currentHouse: Tab
  /** The colleagues of the last tab. */
  staffArr: string[]
  // What the server says of the whole listing
  /** 0 while it is not known. */
  houseTotal: number
  summary: Partial<Record<'allCount' | 'ownerCount' | 'workmateCount' | 'custom', number>>
  timeLineOfHouse?: DayCounts
}

/** The houses of the user and his team, narrowed by tab, place or keyword. */
export function useHouseList() {
  const { api, root, $store } = useApp()
  const state = reactive<ListState>({
    currentHouse: 0,
    staffArr: [],
    houseTotal: 0,
    summary: {},
  })
  const listing = useSearchedHouses<HouseCard>({
    async ask(pager, keyword) {
      const answer = keyword ? await find({ pager, keyword, type: 0 }) : await list(pager)
      void root.countMatches()
      return answer
    },
    onType() {
      // A search goes through all houses, and its answer has no total.
      if (cityMenu.choice.value || state.currentHouse) state.houseTotal = 0
      cityMenu.choose(undefined)
    },
  })
  const cityMenu = useCityMenu(listing.startOver)

  async function find(query: HouseListQuery) {
    const houses = await api.GetHouseList(query)
    return { houses, take: () => void Object.assign(state, { currentHouse: 0, staffArr: [] }) }
  }
  async function list(cursor: HouseListQuery['pager']) {
    const { currentHouse: type, staffArr, houseTotal } = state
    const pager = cursor.prev && houseTotal ? { ...cursor, total: houseTotal } : cursor
    const workmateIds = type === 3 && staffArr.length ? [...staffArr] : undefined
    const page = await api.GetHouseListV2({ pager, keyword: '', ...cityMenu.choice.value, type, workmateIds })
    return {
      houses: page.houses,
      take() {
        if (page.total) state.houseTotal = page.total
        if (page.needRefreshSummary) state.summary = page.summary
        if (page.needRefreshSummaryByDay) state.timeLineOfHouse = page.summaryByDay
      },
    }
  }
  function switchHouse(tab: Tab, staffArr: string[] = []) {
    Object.assign(state, { currentHouse: tab, staffArr })
    listing.startOver()
  }
  /** Whoever is let go from his team has only his own houses left, and no tabs. */
  watch(
    () => $store.state.userInfo && $store.state.userInfo.isTeam,
    (isMember, wasMember) => {
      if (!wasMember || isMember !== false) return
      switchHouse(0)
      void cityMenu.load()
    },
  )
  return {
    ...listing,
    state,
    cityMenu,
    switchHouse,
    chooseCity(places: readonly number[]) {
      listing.keyword.value = ''
      cityMenu.chooseAt(places)
      listing.startOver()
    },
    /** The houses have changed. What is listed stays until the new first page is there. */
    reload() {
      void cityMenu.load()
      return listing.houses.reload()
    },
  }
}
export type HouseListing = ReturnType<typeof useHouseList>
