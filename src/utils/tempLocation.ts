import type { SimpleCache } from './simpleCache'

/** The name of the city that the user is in, kept for a day; '' when it has to be looked up. */
export const getTempLocation = (cache: SimpleCache) => cache.get('tempLocation') || ''
export const setTempLocation = (cache: SimpleCache, city: string) => cache.put('tempLocation', city)
