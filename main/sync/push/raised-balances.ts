import { statement } from '../../database/statements'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { unfinishedStatuses } from './sales/unsent'

/** Stocks by catalog key. */
export type Balances = ReadonlyMap<string, number>

/** A terminal's whole stock: tens of thousands of products, so in pieces. */
export function* readBalances(): Generator<unknown, Balances> {
  const balances = new Map<string, number>()
  const page = statement<{ id: number; key: string; stock: number }>(
    state.db,
    `SELECT id, lower(cloud_sync_key) AS key, stock FROM products
     WHERE id > ? AND length(cloud_sync_key) = 64 AND COALESCE(deleted_at, '') = '' ORDER BY id LIMIT 1000`,
  )
  for (let rows = page.all(0); rows.length; rows = page.all(rows.at(-1)!.id)) {
    for (const { key, stock } of rows) balances.set(key, stock)
    yield
  }
  return balances
}

/** Products that have more than before: another register's movements reached this one, or a sale of this one is missing. */
export const raisedBalances = (before: Balances, after: Balances): string[] =>
  [...after].filter(([key, stock]) => stock - (before.get(key) ?? stock) > 0.0000005).map(([key]) => key)

const most = 500
const unfinished = unfinishedStatuses.map(status => `'${status}'`).join(', ')
const twoWeeks = 14 * 24 * 3_600_000

/** Recent sales of those products, newest first, which the cloud is to compare with its ledger once more. */
export function* salesToCompare(raised: readonly string[]): Generator<unknown, number[]> {
  if (!raised.length) return []
  const { db } = state
  const products = JSON.stringify(
    statement<number>(db, 'SELECT id FROM products WHERE cloud_sync_key IN (SELECT value FROM json_each(?))')
      .pluck()
      .all(JSON.stringify(raised.slice(0, most))),
  )
  // What a copy that was put back lacks of its sales, the cloud knows better.
  const since = [new Date(Date.now() - twoWeeks).toISOString(), getSetting('database_restored_at')].sort()[1]
  const page = statement<{ id: number; recent: 0 | 1; wanted: 0 | 1 }>(
    db,
    `SELECT s.id, COALESCE(NULLIF(s.updated_at, ''), s.created_at) >= @since AS recent,
       COALESCE(s.synced_at, '') <> '' AND lower(COALESCE(NULLIF(s.status, ''), 'completed')) NOT IN (${unfinished})
         AND EXISTS (SELECT 1 FROM sale_items i WHERE i.sale_id = s.id
           AND i.product_id IN (SELECT value FROM json_each(@products))) AS wanted
     FROM sales s WHERE s.id < @before ORDER BY s.id DESC LIMIT 300`,
  )
  const sales: number[] = []
  let before = Number.MAX_SAFE_INTEGER
  while (sales.length < most) {
    const rows = page.all({ since, products, before })
    if (!rows.some(({ recent }) => recent)) break
    sales.push(...rows.filter(({ recent, wanted }) => recent && wanted).map(({ id }) => id))
    before = rows.at(-1)!.id
    yield
  }
  if (sales.length)
    appendRuntimeLog(
      `Reconciliação multi-caixa: ${Math.min(most, sales.length)} venda(s) recente(s) serão conferidas no razão central após o Cloud elevar ${raised.length} saldo(s) deste caixa.`,
    )
  return sales.slice(0, most)
}
