import { isWithin } from '../../common/dates'

const freshMs = 30_000
const mostKeys = 16
const pages = new Map<string, { time: number; value: unknown }>()

/** The first page of a list as it was seen last, so that a screen has something to show while it asks again. */
export function readPageCache<Value>(key: string): Value | undefined {
  const page = pages.get(key)
  if (page && isWithin(page.time, freshMs)) return page.value as Value
  pages.delete(key)
  return undefined
}

export function writePageCache(key: string, value: unknown): void {
  if (!key) return
  pages.delete(key)
  pages.set(key, { time: Date.now(), value })
  if (pages.size > mostKeys) pages.delete(pages.keys().next().value!)
}

export function clearPageCache(): void {
  pages.clear()
}
