import type { productBatches } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'

export type LotReceipt = {
  productId: number
  variantId?: number | null
  quantity: unknown
  lotCode?: string
  purchaseDate?: string
  expirationDate?: string
  supplierId?: number | null
  unitCost?: number
  notes?: string
  source?: 'manual' | 'purchase_list'
}

/** The new lot. For a size it also says how many of it there were and are. */
export type ReceivedLot = RowOf<typeof productBatches> & {
  variantName?: string
  previousStock?: number
  newStock?: number
}

/** Puts goods into the stock as a lot of their own, with cost, expiry and movement. */
export function lotReceive(_lot: LotReceipt): ReceivedLot {
  // TODO(stock): goods cannot be received yet.
  throw new Error('A entrada de estoque ainda não está disponível neste caixa.')
}
