import {
  buildSaleStockMovementsBySale,
  holdsUpOthers,
  isGoodsLine,
  type SaleStockMovement,
  salesReadyInOrder,
  salesWaitingForCatalog,
} from '../../../../common/selling/sale-movements'
import { deviceRoleState } from '../../../computer/role'
import { statement } from '../../../database/statements'
import { deviceFingerprint } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { runningSharedCatalogSync } from '../../catalog/upload/sync'
import { inventorySaleRecord, type SaleToSend, saleRecord } from '../records/sale'
import { type SoldGoods, type SoldLine, soldGoods } from './lines'
import { refusedSales } from './unsent'

export type SentSale = {
  /** As it was when it was read: the answer speaks about that state alone. */
  sale: Pick<SaleToSend, 'id' | 'sync_uuid' | 'updated_at' | 'status'>
  movesStock: boolean
  record: object | null
  inventory: object
}

type Collected = { sent: SentSale[]; heldBack: number }

const most = 500
const piece = 20

const idsOf = (sql: string, ...values: unknown[]): number[] =>
  statement<number>(state.db, sql)
    .pluck()
    .all(...values) as number[]

/**
 * The next sales to be sent, in the order in which they were made, and those of `again`. After a day without a network
 * there are thousands, so they are read in pieces, each sale whole.
 */
export function* collectSales(historyShared: boolean, again: readonly number[]): Generator<unknown, Collected> {
  const refused = refusedSales()
  const unsent = idsOf(
    `SELECT id FROM sales WHERE COALESCE(synced_at, '') = '' AND id NOT IN (SELECT value FROM json_each(?))
     ORDER BY id LIMIT ${most}`,
    JSON.stringify(refused),
  )
  const sent: SentSale[] = []
  let heldBack = refused.length
  for (let at = 0; at < unsent.length; at += piece) {
    yield
    const asked = unsent.slice(at, at + piece)
    const { ready, blocked } = readSales(asked, historyShared)
    sent.push(...ready)
    heldBack += asked.length - ready.length
    if (!blocked) continue
    heldBack += Math.max(0, unsent.length - at - piece)
    break
  }
  const known = new Set(sent.map(({ sale }) => sale.id))
  for (const id of [...again, ...salesPaidBy(sent)]) {
    if (known.has(id)) continue
    known.add(id)
    yield
    sent.push(...readSales([id], historyShared).ready)
  }
  return { sent, heldBack }
}

/** Sales on credit for which money came in, or went back: each tells anew what is left of its debt. */
const salesPaidBy = (sent: readonly SentSale[]): number[] =>
  idsOf(
    `SELECT DISTINCT parent_sale_id FROM sales WHERE id IN (SELECT value FROM json_each(?))
       AND sale_type = 'credit_receipt' AND parent_sale_id > 0`,
    JSON.stringify(sent.map(({ sale }) => sale.id)),
  )

/** What the company would be told of a sale; undefined while the catalog lacks its goods. */
export const recordToSend = (id: number): object | undefined => readSales([id], true).ready[0]?.record ?? undefined

/** `blocked`: one of them waits for the catalog, and no later sale overtakes it. */
function readSales(ids: readonly number[], historyShared: boolean): { ready: SentSale[]; blocked: boolean } {
  const sales = statement<SaleToSend>(
    state.db,
    'SELECT s.* FROM json_each(?) asked CROSS JOIN sales s ON s.id = asked.value ORDER BY s.id',
  ).all(JSON.stringify(ids))
  const goods = soldGoods(ids)
  const { lines, parts } = goods
  const waiting = salesWaitingForCatalog(lines, parts)
  const counted = salesOfCountedGoods(goods)
  const movements = buildSaleStockMovementsBySale(lines, parts, { deviceKey: deviceFingerprint() })
  const ready = salesReadyInOrder(sales, waiting)
    .filter(({ id }) => !counted.has(id))
    .map(sale =>
      toSend(
        sale,
        lines.filter(line => line.sale_id === sale.id),
        movements[sale.id] ?? [],
        historyShared,
      ),
    )
  return { ready, blocked: sales.some(sale => holdsUpOthers(sale, waiting)) }
}

function toSend(
  sale: SaleToSend,
  lines: readonly SoldLine[],
  movements: readonly SaleStockMovement[],
  historyShared: boolean,
): SentSale {
  const { id, sync_uuid, updated_at, status } = sale
  const sold = { sale, lines, movements }
  return {
    sale: { id, sync_uuid, updated_at, status },
    movesStock: lines.some(line => isGoodsLine(line) && line.catalogKey !== '' && Math.abs(line.quantity) >= 0.0000001),
    record: historyShared ? saleRecord(sold) : null,
    inventory: inventorySaleRecord(sold),
  }
}

/**
 * While a counted stock is on its way up, a sale of the same product could arrive before it and be forgotten by it. Such
 * a sale goes with the next push.
 */
function salesOfCountedGoods({ lines, parts }: SoldGoods): Set<number> {
  if (!runningSharedCatalogSync() || deviceRoleState().role === 'terminal') return new Set()
  const saleOf = new Map(lines.map(line => [line.id, line.sale_id]))
  return new Set([
    ...lines.filter(line => line.counted === 1).map(line => line.sale_id),
    ...parts.filter(part => part.counted === 1).flatMap(part => saleOf.get(Number(part.sale_item_id)) ?? []),
  ])
}
