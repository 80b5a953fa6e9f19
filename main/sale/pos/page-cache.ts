import { isWithin } from '../../../common/dates'

type Page = { at: number; value: unknown }

const freshMs = 60_000
const mostPages = 80
let pages = new Map<string, Page>()

/** Pages of the product grid. Whoever changes products, categories or stock empties them. */
export function clearProductPages(): void {
  // A new one: emptied in place, a map keeps what it held in memory until the next long collection.
  pages = new Map()
}

export function cachedPage<Result>(key: string, read: () => Result): Result {
  const known = pages.get(key)
  if (known && isWithin(known.at, freshMs)) return known.value as Result
  const value = read()
  pages.set(key, { at: Date.now(), value })
  if (pages.size > mostPages) pages.delete(pages.keys().next().value!)
  return value
}

const counts = new Map<string, number>()

/** How many products a filter leaves. It follows the catalog's texts, not its stock, so a sale does not empty it. */
export function cachedCount(key: string, read: () => number): number {
  const known = counts.get(key)
  if (known !== undefined) return known
  const count = read()
  if (counts.size >= mostPages) counts.clear()
  counts.set(key, count)
  return count
}

export function forgetProductPages(): void {
  clearProductPages()
  counts.clear()
}
