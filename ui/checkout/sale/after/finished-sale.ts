import type { SaleCheckoutSnapshot, SalePayload, SaleResult } from '../../../../common/selling/sale'
import { neighbours } from '../neighbours'

export type FinishedSale = {
  sale: SaleCheckoutSnapshot
  stored: SaleResult
  payload: SalePayload
  /** Finished behind another tab. */
  parked: boolean
  /** Its tab was the one on the screen. */
  active: boolean
}

export const labelOf = ({ sale, stored }: FinishedSale): string =>
  sale.tabLabel || stored.number || `Venda ${stored.id}`

export async function releaseTable({ operationTableId }: SaleCheckoutSnapshot): Promise<void> {
  if (operationTableId) await neighbours.tables?.settled(operationTableId)
}
