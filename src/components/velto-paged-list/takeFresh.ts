import type { PagedItems } from './usePagedList'

/** Brings what a list holds up to date without moving it. `fresh` is as much of its beginning, as the server has it now. */
export function takeFresh<Item extends { id: string }>(list: PagedItems<Item>, fresh: readonly Item[]) {
  const places = new Map(fresh.map(({ id }, index) => [id, index]))
  for (const item of list.items) {
    const place = places.get(item.id)
    if (place === undefined) list.remove(item.id)
    else Object.assign(item, fresh[place])
    places.delete(item.id)
  }
  for (const place of places.values()) list.insert(fresh[place]!, place)
}
