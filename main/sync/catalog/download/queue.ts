import { cleanCatalogKey } from '../../../../common/catalog/identity'
import { hasWaited, refreshWaiting, waitingProducts, waitingRow } from './conflicts'
import { type CatalogRow, isNewer, type RemoteProduct, readRow, rowRevision } from './row'

export type Entry = {
  key: string
  row: CatalogRow
  remote: RemoteProduct
  /** It waited here for a code. */
  retry: boolean
  /** Where it is: its turn is still to come, it is being stored, or it was looked at. */
  at: 'waiting' | 'going' | 'done'
}

/**
 * What is to be stored, and in which order: what just arrived, and what waited long enough for a code. Deletions come
 * first, for they free codes.
 */
export function queueOf(rows: readonly CatalogRow[]): Entry[] {
  const held = new Map(waitingProducts().map(product => [product.catalog_key, product]))
  const queue = new Map<string, Entry>()
  const put = (key: string, row: CatalogRow, retry: boolean) => {
    const remote = readRow(row)
    if (remote) queue.set(key, { key, row, remote, retry, at: 'waiting' })
  }
  const codesGetFree = rows.some(row => row.deleted === true)
  // All at once: two that exchanged their codes wait for each other.
  if (codesGetFree || [...held.values()].some(hasWaited))
    for (const [key, product] of held) put(key, waitingRow(product), true)

  for (const row of rows) {
    const key = cleanCatalogKey(row.catalogKey)
    const waiting = held.get(key)
    // The same page once more must not get around the waiting time.
    if (waiting && rowRevision(row) <= waiting.revision) {
      if (!isNewer(row, waitingRow(waiting))) continue
      refreshWaiting(key, row)
      if (queue.has(key)) put(key, row, true)
      continue
    }
    const queued = queue.get(key)
    if (!queued || !isNewer(queued.row, row)) put(key, row, false)
  }
  const entries = [...queue.values()]
  return [...entries.filter(entry => entry.remote.deleted), ...entries.filter(entry => !entry.remote.deleted)]
}
