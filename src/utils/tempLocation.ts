import type { SimpleCache } from './simpleCache.ts'

const KEY = 'tempLocation'
const DAY = 86_400

/** The name of the city that the user is in, kept for a day; '' when it has to be looked up. */
export const getTempLocation = (cache: SimpleCache) => cache.get<string>(KEY) || ''
export const setTempLocation = (cache: SimpleCache, city: string) => cache.put(KEY, city, DAY)
