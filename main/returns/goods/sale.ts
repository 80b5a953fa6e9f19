import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { refusalOf } from '../money/quote'
import { saleReturnDetail } from '../money/sale-detail'
import type { SaleToReturn } from './types'

/** What can still come back of a sale, and what it is worth. */
export function saleToReturn(saleId: number): SaleToReturn {
  const { sale, items } = saleReturnDetail(saleId)
  return {
    sale,
    items: items.map(item => ({
      id: item.id,
      product_id: item.product_id,
      variant_id: item.variant_id,
      description: item.description,
      quantity: item.quantity,
      lineCents: item.lineCents,
      remaining: item.remaining,
      financialOnly: item.financialOnly,
      returnableId: item.returnableId,
      refusal: refusalOf(item),
    })),
  }
}

/** The cloud gets the sale and the receipts of its debt anew, as they stand after its return or without it. */
export function sendSaleAgain(saleId: number, stamp: string): void {
  statement(
    state.db,
    'UPDATE sales SET synced_at = NULL, updated_at = @stamp WHERE id = @saleId OR parent_sale_id = @saleId',
  ).run({ stamp, saleId })
}
