import type { Storage } from '@/platform/storage'
import { EXPIRY, storageRow, type StorageKey, type Stored } from '@/storageKeys'

interface Entry {
  key: string
  value: unknown
  keyPostfix: string
}
export interface SimpleCache {
  /** For as long as the key's row says, or for so many seconds. */
  put<Key extends StorageKey>(key: Key, value: Stored<Key>, seconds?: number | string, absolute?: boolean): void
  /** An empty value reads as missing: as the default, else as false. */
  get<Key extends StorageKey>(key: Key, missing?: Stored<Key>): Stored<Key> | false
  remove(key: StorageKey): void
  /** Clears the whole storage, not only the cache. */
  clear(): void
  /** Until the next midnight. */
  putCurrentDay<Key extends StorageKey>(key: Key, value: Stored<Key>): void
  /** An entry with its expiry, to put it back later with `continueCache`. */
  breakCache(key: StorageKey): Entry
  continueCache(entry: Entry): void
  getCurrentDay(key: StorageKey): Entry
  continueCurrentDay(entry: Entry): void
}

/** Where an entry's expiry stands, in whole seconds. A value without one never expires. */
const expiryOf = (key: string) => key + EXPIRY
const now = () => Math.floor(Date.now() / 1000)
const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length)

/** Values with an expiry, in the phone's storage. */
export function createSimpleCache(storage: Storage) {
  function put(
    key: string,
    value: unknown,
    seconds: number | string = storageRow(key)?.seconds ?? 0,
    absolute = false,
  ) {
    const time = Math.trunc(Number(seconds))
    storage.set(key, value)
    if (time > 0) storage.set(expiryOf(key), String(absolute ? time : now() + time))
    else storage.remove(expiryOf(key))
  }
  function remove(key: string) {
    storage.remove(key)
    storage.remove(expiryOf(key))
  }
  function get<T = any>(key: string, missing?: T): T | false {
    const expiry = parseInt(storage.get(expiryOf(key)) as string)
    if (expiry && expiry < now()) {
      remove(key)
      return missing || false
    }
    const value = storage.get(key) as T
    if (value) return value
    if (!isEmpty(missing)) return missing!
    storage.remove(key)
    return false
  }
  const breakCache = (key: string) => ({
    key,
    value: storage.get(key) as unknown,
    keyPostfix: storage.get(expiryOf(key)) as string,
  })
  const continueCache = ({ key, value, keyPostfix }: Entry) => put(key, value, keyPostfix, true)
  return {
    put,
    get,
    remove,
    clear: () => storage.clear(),
    putCurrentDay: (key: string, value: unknown) =>
      put(key, value, Math.floor(new Date().setHours(0, 0, 0, 0) / 1000) + 86_400, true),
    breakCache,
    continueCache,
    getCurrentDay: breakCache,
    continueCurrentDay: continueCache,
  }
}
