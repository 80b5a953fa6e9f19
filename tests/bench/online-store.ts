import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note } from './figures'
import { longestTurn } from './sync/busy'
import { until } from './sync/computer'

/** The store hears of the whole catalog, and then of what every customer owes. */
export async function measureOnlineStore(line: Line, other: Bystander, db: Db, cloudUrl: string): Promise<void> {
  heading('The online store')
  await fetch(`${cloudUrl}/store`, { method: 'POST' })
  await line.invoke('storefront:provisioning')
  await until(
    { db },
    "(SELECT value LIKE '%\"created\":true%' FROM settings WHERE key = 'storefront_provisioning_cache')",
    10,
  )
  const beside = async (name: string, work: Promise<unknown>) => {
    const [ms, floor] = await Promise.all([other.longestWait(work), longestTurn(work), work])
    note({ name: `Longest wait while ${name}`, ms, floor, limit: { ms: 50 } })
  }
  await beside('the whole catalog is published', line.invoke('storefront:sync', { includeImages: false }))

  // The program tells them by itself soon after the store is there, so by now it may have nothing left to do.
  db.exec("UPDATE settings SET value = '' WHERE key IN ('catalog_statement429_hash', 'catalog_statement429_at')")
  await line.invoke('storefront:sync-customers')
  const told = "(SELECT value <> '' FROM settings WHERE key = 'catalog_statement429_hash')"
  await beside('the statements of all customers are built', until({ db }, told, 90))
}
