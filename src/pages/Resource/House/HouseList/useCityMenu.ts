import { computed, ref, shallowRef } from 'vue'
import type { MatchedCity } from '@/common/api/records/house'
import { useApp } from '@/useApp'
import { choiceAt, columnsOf, placesOf, sortCities, type CityChoice } from './cityMenu'

/** Where the user's houses lie, and the place that the list is narrowed to. `onLost`: no house is left there. */
export function useCityMenu(onLost: () => void) {
  const { api } = useApp()
  const cities = shallowRef<readonly MatchedCity[]>([])
  const isAwaited = ref(true)
  const choice = shallowRef<CityChoice>()
  /** Where the picker's wheels stand. */
  const places = ref([0, 0])
  let asked = 0

  function choose(chosen: CityChoice | undefined) {
    choice.value = chosen
    places.value = placesOf(cities.value, chosen) ?? [0, 0]
  }
  return {
    cities,
    isAwaited,
    choice,
    places,
    columns: computed(() => columnsOf(cities.value, places.value[0]!)),
    choose,
    chooseAt: (at: readonly number[]) => choose(choiceAt(cities.value, at)),
    turn: (column: number, place: number) => (places.value = column ? [places.value[0]!, place] : [place, 0]),
    /** A failure leaves all as it was. */
    async load() {
      const mine = ++asked
      const found = await api.GetMatchedCitys().catch(() => undefined)
      isAwaited.value = false
      if (!found || mine !== asked) return
      cities.value = sortCities(found)
      const isLost = !placesOf(cities.value, choice.value)
      choose(isLost ? undefined : choice.value)
      if (isLost) onLost()
    },
  }
}
