import { listOf, numberOf, textOf } from '../../../../../common/fields'
import { recordOf, storedRecord } from '../../../../../common/json'
import { isTakenBackStatus } from '../../../../../common/selling/sale-movements'
import { partsOfKits } from '../../../../../main/catalog/kits'
import { hostCopyOf } from '../../../../../main/database/schema/history-names'
import { statement } from '../../../../../main/database/statements'
import { state } from '../../../../../main/frame/state'
import { soldItems } from '../../../../../main/returns/returned'
import { hasTaken } from '../../../../../main/sale/stock/take-stock'
import { asSold } from '../../../../../main/sales-history/company-copy/told'

/** The id of an own sale, or the number of another register's. */
export type ClaimedSale = number | string

type SoldThere = { id: number; uuid: string; status: string; parts: [product: number, quantity: number][] }

/**
 * How much of each product that a sale took from the stock has not come back with it, by a return or because it was
 * cancelled.
 */
export function leftOfSale(sale: ClaimedSale, cancelledReturn: number): Map<number, number> {
  const sold = soldHere(sale) ?? soldElsewhere(sale)
  const left = new Map<number, number>()
  if (!sold) return left
  const isOver = isTakenBackStatus(sold.status)
  for (const [product, quantity] of sold.parts) left.set(product, isOver ? 0 : (left.get(product) ?? 0) + quantity)
  const returned = statement<{ product_id: number; quantity: number }>(
    state.db,
    // A return that another computer took in has moved the stock there.
    `SELECT i.product_id, TOTAL(COALESCE(NULLIF(i.stock_delta, 0), iif(i.destination = 'restock', i.quantity, 0))) AS quantity
     FROM product_returns r JOIN product_return_items i ON i.return_id = r.id
     WHERE r.status = 'active' AND r.id <> @cancelledReturn AND (r.sale_id = @id OR (r.sale_sync_uuid = @uuid AND @uuid <> ''))
     GROUP BY 1`,
  ).all({ cancelledReturn, id: sold.id, uuid: sold.uuid })
  for (const { product_id, quantity } of returned)
    if (left.has(product_id)) left.set(product_id, Math.max(0, left.get(product_id)! - quantity))
  return left
}

/** Whether a part stood on an own receipt before that was corrected: then it has come back with the sale. */
export const wasTakenOff = (sale: ClaimedSale, productId: number): boolean =>
  typeof sale === 'number' && hasTaken(sale, productId)

function soldHere(sale: ClaimedSale): SoldThere | undefined {
  const own = statement<{ id: number; uuid: string; status: string }>(
    state.db,
    `SELECT id, COALESCE(sync_uuid, '') AS uuid, status FROM sales WHERE ${typeof sale === 'number' ? 'id' : 'number'} = ?`,
  ).get(sale)
  if (!own) return undefined
  const parts = soldItems(own.id).flatMap(({ product_id, quantity, stock_quantity, lot_summary }) => {
    const ofKit = listOf(storedRecord(lot_summary).components)
    if (ofKit.length) return ofKit.map((part): [number, number] => [numberOf(part.productId), numberOf(part.quantity)])
    return product_id ? [[product_id, stock_quantity || quantity] as [number, number]] : []
  })
  return { ...own, parts }
}

/** As the other register told it. Its kits are plain products there. */
function soldElsewhere(sale: ClaimedSale): SoldThere | undefined {
  const copy = statement<{ uuid: string; status: string; detail: string }>(
    state.db,
    `SELECT h.uuid, s.status, h.detail FROM ${hostCopyOf('sales')} s JOIN host_history544 h ON h.id = -s.id WHERE s.number = ?`,
  ).get(sale)
  if (!copy) return undefined
  const { uuid, status, detail } = copy
  const product = statement<number>(state.db, 'SELECT id FROM products WHERE cloud_sync_key = ?').pluck()
  const parts = listOf(asSold(recordOf(storedRecord(detail).payload)).items).flatMap(item => {
    const id = product.get(textOf(item.catalogKey) || null)
    if (!id) return []
    const quantity = numberOf(item.stockQuantity) || numberOf(item.quantity)
    const ofKit = partsOfKits(state.db, [id]).get(id) ?? []
    return ofKit.length
      ? ofKit.map((part): [number, number] => [part.component_product_id, part.quantity * quantity])
      : [[id, quantity] as [number, number]]
  })
  return { id: 0, uuid, status, parts }
}
