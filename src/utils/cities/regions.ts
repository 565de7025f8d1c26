import type { CityRecord } from './index'

/** The two columns of a picker: cities, and the districts of each. */
export type RegionColumns = [cities: string[], districts: string[][]]

/** The regions of these names, in the table's order. There is one level of them below a city. */
export const findCitySubordinateArea = (table: CityRecord[], names: string | string[], level = 1) =>
  level > 0 ? table.filter(({ cityName }) => [names].flat().includes(cityName)) : []

export const transformMultiSelector = (records: CityRecord[]): RegionColumns => [
  records.map(({ cityName }) => cityName),
  records.map(({ district }) => district),
]

export const exportMultiSelectorRange = (table: CityRecord[], names: string | string[]) =>
  transformMultiSelector(findCitySubordinateArea(table, names))
