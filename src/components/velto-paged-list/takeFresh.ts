import type { PagedItems } from './usePagedList'

/**
 * Brings what a list holds up to date without moving it. `ask` gets the list from its beginning, as far as it is held. What
 * comes after the list has changed is dropped.
 */
export async function takeFresh<Item extends { id: string }>(
  list: PagedItems<Item>,
  ask: (isCurrent: () => boolean) => Promise<readonly Item[]>,
) {
  const before = list.items
  const isCurrent = () => before === list.items
  if (!before.length) return void (await list.reload())
  const fresh = await ask(isCurrent).catch(() => undefined)
  if (!fresh || !isCurrent()) return

  const places = new Map(fresh.map(({ id }, index) => [id, index]))
  for (const item of before) {
    const place = places.get(item.id)
    if (place === undefined) list.remove(item.id)
    else Object.assign(item, fresh[place])
    places.delete(item.id)
  }
  for (const place of places.values()) list.insert(fresh[place]!, place)
}
