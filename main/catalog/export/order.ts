import { statement } from '../../database/statements'
import { state } from '../../frame/state'

const live = "COALESCE(deleted_at, '') = ''"

/** Products by category and name. A catalog is sorted a category at a time, so that nobody waits for all of it. */
export function* productOrder(): Generator<void, number[]> {
  type Place = { id: number; category: string; name: string }
  const groups = new Map<string, Place[]>()
  for (let last = 0; ; ) {
    const page = statement<Place>(
      state.db,
      `SELECT id, pdv_fold(category) AS category, natural_sort_key AS name FROM products WHERE id > ? AND ${live} ORDER BY id LIMIT 500`,
    ).all(last)
    if (!page.length) break
    for (const place of page) {
      const group = groups.get(place.category)
      if (group) group.push(place)
      else groups.set(place.category, [place])
    }
    last = page.at(-1)!.id
    yield
  }
  const ids: number[] = []
  for (const category of [...groups.keys()].sort()) {
    const group = groups.get(category)!.sort((a, b) => (a.name < b.name ? -1 : a.name > b.name ? 1 : a.id - b.id))
    for (const { id } of group) ids.push(id)
    yield
  }
  return ids
}
