import type { CityData, CityRecord } from '@/utils/cities'

interface CityGroup {
  letter: string
  cities: CityRecord[]
}
const letters = [...'abcdefghjklmnpqrstwxyz']

/** Cities by the first letter of their name; within a letter those that share their first character stand together. */
export function groupByLetter(cities: CityRecord[], keepsTogether: boolean): CityGroup[] {
  const groups = new Map(letters.map((letter) => [letter, [] as CityRecord[]]))
  for (const city of cities) {
    const group = groups.get(city.py!.charAt(0).toLowerCase())
    const like = keepsTogether ? group?.findLastIndex(({ cityName }) => cityName[0] === city.cityName[0]) : -1
    if (like === undefined || like < 0) group?.push(city)
    else group!.splice(like, 0, city)
  }
  return [...groups]
    .filter(([, group]) => group.length)
    .map(([letter, group]) => ({ letter: letter.toUpperCase(), cities: group }))
}

const hasPrefix = ({ cityName, pinyin = '', py = '', coord = '' }: CityRecord, text: string) =>
  [cityName, pinyin, py, ...coord.split(',')].some((field) => field.toLowerCase().startsWith(text))
const hasDistrict = ({ district }: CityRecord, text: string) => district.some((name) => name.startsWith(text))

/** What a search text finds: cities by name, pinyin or initials, then those of a province or with such a district. */
export function searchCities({ cities, province }: CityData, text: string): CityRecord[] | undefined {
  const query = text.trim().toLowerCase()
  if (!query || /\d/.test(query)) return undefined
  const areas = province.find(({ single, name }) => !single && name.startsWith(query))?.areas
  const further = cities.filter((city) => {
    if (query === '市') return city.cityName.includes(query)
    return areas?.length ? areas.includes(city.cityName) : hasDistrict(city, query)
  })
  const found = new Map<string, CityRecord>()
  for (const city of [...cities.filter((each) => hasPrefix(each, query)), ...further])
    if (!found.has(city.cityName)) found.set(city.cityName, city)
  return [...found.values()]
}

/** The record of the place that the user is in. */
export function findLocated({ cities, otherAreas }: CityData, name: string) {
  const text = name.trim()
  return (
    cities.find((city) => hasPrefix(city, text)) ??
    otherAreas.find((area) => hasPrefix(area, text) || hasDistrict(area, text))
  )
}

/** Latitude first, as plain numbers: '24.600000,121.500000' is '24.6,121.5'. */
export function normalCoord(coord: string | undefined) {
  if (!coord) return undefined
  const [first = 0, second = 0] = coord.split(',').map(Number)
  return (Math.abs(first) > 90 ? [second, first] : [first, second]).join()
}
