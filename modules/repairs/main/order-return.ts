import type { CreditDisposition } from '../../../common/selling/returns'

/** The service order that a sale was made for; null for an ordinary sale. */
export function orderOfSale(_saleId: number): { id: number; order_number: string } | null {
  // TODO(repairs): there are no service orders yet.
  return null
}

export type OrderReturn = { returnId: number; cents: number; disposition: CreditDisposition; cancelled: boolean }

/** Tells an order that something of it was given back, or taken again. Part of the caller's transaction. */
export function noteOrderReturn(_orderId: number, _event: OrderReturn, _stamp: string): void {
  // TODO(repairs): `orderOfSale` finds none.
}
