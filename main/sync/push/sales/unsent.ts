import {
  buildSaleStockMovementsBySale,
  isTakenBackStatus,
  type SaleStockMovement,
  salesWaitingForCatalog,
} from '../../../../common/selling/sale-movements'
import type { Db } from '../../../database/connection'
import { statement } from '../../../database/statements'
import { deviceFingerprint } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { soldGoods } from './lines'
import { refusedProducts } from './refused'

type Known = { stamp: string; movements: SaleStockMovement[]; isRefused: boolean }

/**
 * While products arrive, what unsent sales took is asked for after every few rows, and after a day without a network these
 * are thousands of sales: each is read once, and again when it changed.
 */
let known: { db: Db; keys: string; mark: string; sales: Map<number, Known>; movements: SaleStockMovement[] } | null =
  null

/** Sales that took nothing from the shelf. */
export const unfinishedStatuses = 'draft open pending table_partial quote quotation orcamento orçamento'.split(' ')
const hasLeftTheShelf = ({ status }: { status: string | null }): boolean =>
  !isTakenBackStatus(status) && !unfinishedStatuses.includes((status ?? '').trim().toLowerCase())

const unsent = "COALESCE(s.synced_at, '') = ''"

/** What the sales that the cloud has not confirmed took from the stock. The same list as before where nothing changed. */
export function unsentSaleMovements(): readonly SaleStockMovement[] {
  const { db } = state
  const mark = markOf(db)
  if (known?.db === db && known.mark === mark) return known.movements
  for (const _ of readUnsent(db, mark));
  return known!.movements
}

/** Sales of goods that the cloud turned down. They stay here until a person has decided, be it for weeks. */
export function refusedSales(): number[] {
  if (!refusedProducts().size) return []
  unsentSaleMovements()
  return [...known!.sales].flatMap(([id, { isRefused }]) => (isRefused ? id : []))
}

/** Reads them ahead of a longer work, in pieces. */
export function* rememberUnsentSales(): Generator<void, void> {
  yield* readUnsent(state.db, '')
}

function* readUnsent(db: Db, mark: string): Generator<void, void> {
  const keys = keysOf(db)
  const before = known?.db === db && known.keys === keys ? known.sales : new Map<number, Known>()
  const sales = statement<{ id: number; status: string | null; stamp: string }>(
    db,
    `SELECT s.id, s.status, COALESCE(s.updated_at, '') AS stamp FROM sales s WHERE ${unsent} ORDER BY s.id`,
  )
    .all()
    .filter(hasLeftTheShelf)
  const now = new Map(sales.map(({ id, stamp }) => [id, before.get(id)?.stamp === stamp ? before.get(id) : undefined]))
  const fresh = sales.filter(({ id }) => !now.get(id))
  for (let at = 0; at < fresh.length; at += 100) {
    if (at) yield
    const piece = fresh.slice(at, at + 100)
    const { lines, parts } = soldGoods(piece.map(({ id }) => id))
    const built = buildSaleStockMovementsBySale(lines, parts, { deviceKey: deviceFingerprint() })
    const { refused } = salesWaitingForCatalog(lines, parts)
    for (const { id, stamp } of piece)
      now.set(id, { stamp, movements: built[id] ?? [], isRefused: refused.has(String(id)) })
  }
  const read = new Map([...now].flatMap(([id, sale]) => (sale ? [[id, sale]] : [])))
  known = { db, keys, mark, sales: read, movements: [...read.values()].flatMap(({ movements }) => movements) }
}

/** Whoever changes a sale moves its `updated_at`. */
const markOf = (db: Db): string =>
  statement<string>(
    db,
    `SELECT count(*) || ':' || total(s.id) || ':' || COALESCE(max(s.updated_at), '') || ':' || total(s.status = 'cancelled')
     FROM sales s WHERE ${unsent}`,
  )
    .pluck()
    .get() + keysOf(db)

/** Changes when a product that was sold gets another name in the shared catalog, or is refused there. */
function keysOf(db: Db): string {
  const keys = statement<string>(
    db,
    `SELECT COALESCE(group_concat(p.id || p.cloud_sync_key || (p.cloud_revision > 0)), '') FROM products p WHERE p.id IN (
       SELECT i.product_id FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id WHERE ${unsent}
       UNION SELECT u.component_product_id FROM sales s CROSS JOIN sale_items i ON i.sale_id = s.id
         CROSS JOIN sale_item_recipe_usage u ON u.sale_item_id = i.id WHERE ${unsent})`,
  )
    .pluck()
    .get()
  return [keys, ...refusedProducts()].join()
}
