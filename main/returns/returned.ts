import { decimals } from '../../common/pricing/rounding'
import type { productReturnItems } from '../database/schema/customers'
import type { saleItems } from '../database/schema/sales'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { sha256 } from '../frame/sha256'
import { state } from '../frame/state'
import type { SaleRow } from '../sale/store/store-sale'
import { depositsOf } from './containers/deposits'

export type SoldItem = RowOf<typeof saleItems> & { id: number }

export const soldItems = (saleId: number): SoldItem[] =>
  statement<SoldItem>(state.db, 'SELECT * FROM sale_items WHERE sale_id = ? ORDER BY id').all(saleId)

/** The returns `r` that stand of a sale `s`. One that another computer took in may know the sale by its shared name alone. */
export const standingReturns = `sales s JOIN product_returns r ON r.status = 'active'
  AND (r.sale_id = s.id OR (r.sale_sync_uuid = s.sync_uuid AND s.sync_uuid <> ''))`

/** One line of one sale, whichever computer speaks of it. `at`: its place among the sale's lines. */
export const lineKey = (sale: SaleRow, { description, variant_name }: SoldItem, at: number): string =>
  `fashion:${sha256(JSON.stringify([sale.sync_uuid || sale.number, at, description, variant_name ?? ''])).slice(0, 40)}`

type Goods = Pick<
  RowOf<typeof productReturnItems>,
  'product_id' | 'variant_id' | 'quantity' | 'returnable_id' | 'condition_code'
>

/**
 * How much of each line came back, by the line's id: for money, for other pieces or as goods alone. Whoever gives
 * something for goods of a sale asks here, so that nobody gets it twice.
 */
export function returnedOf(sale: SaleRow): ReadonlyMap<number, number> {
  const items = soldItems(sale.id)
  const returned = new Map(items.map(({ id }) => [id, 0]))
  for (const { id, quantity } of paidBack(sale.id)) returned.set(id, quantity)

  const goods = goodsAlone(sale.id)
  const deposits = depositsOf(sale.id, items)
  const count = (belongs: (back: Goods, item: SoldItem, at: number) => boolean) => {
    for (const [at, item] of items.entries())
      for (const back of goods.filter(back => belongs(back, item, at))) {
        // Goods count as the stock does: a closed box by what is in it.
        const each = item.stock_quantity > 0 ? item.stock_quantity / item.quantity : 1
        const before = returned.get(item.id)!
        const taken = Math.min(back.quantity, Math.max(0, item.quantity - before) * each)
        returned.set(item.id, decimals(before + taken / each, 9))
        back.quantity = decimals(back.quantity - taken, 9)
      }
  }
  // Who names the line, or the containers whose deposit it is, means no other one. The rest goes to the first that fit.
  count((back, item, at) => back.condition_code === lineKey(sale, item, at))
  count((back, _, at) => back.returnable_id !== null && back.returnable_id === deposits[at]?.id)
  count((back, item) => back.product_id === item.product_id && (back.variant_id || 0) === (item.variant_id || 0))
  return returned
}

const paidBack = (saleId: number) =>
  statement<{ id: number; quantity: number }>(
    state.db,
    `SELECT l.sale_item_id AS id, SUM(l.quantity) AS quantity
     FROM sale_return_financials447 f JOIN product_returns r ON r.id = f.return_id AND r.status = 'active'
       JOIN sale_return_lines447 l ON l.return_id = f.return_id
     WHERE f.sale_id = ? GROUP BY 1`,
  ).all(saleId)

/** Containers that were lent are no line of the sale, though it may have sold some as well. */
const goodsAlone = (saleId: number) =>
  statement<Goods>(
    state.db,
    `SELECT i.product_id, i.variant_id, i.quantity, i.returnable_id, i.condition_code
     FROM ${standingReturns} JOIN product_return_items i ON i.return_id = r.id
     WHERE s.id = ? AND NOT EXISTS (SELECT 1 FROM sale_return_financials447 f WHERE f.return_id = r.id)
       AND NOT EXISTS (SELECT 1 FROM customer_returnables c WHERE c.id = i.returnable_id AND c.deposit_mode = 'unpaid')
     ORDER BY i.id`,
  ).all(saleId)
