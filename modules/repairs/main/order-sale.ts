import type { Fields } from '../../../common/fields'
import type { DocumentForSale } from '../../../main/sale/sale-line'

/** What a service order charges, by its own prices. Refuses one that cannot be charged. */
export function serviceOrderForSale(_orderId: number, _asked: readonly Fields[]): DocumentForSale {
  // TODO(repairs): there are no service orders yet.
  throw new Error('A cobrança de ordens de serviço ainda não está disponível neste caixa.')
}

export type OrderSettlement = { subtotal: number; discount: number; total: number; surchargeAmount: number }

/** Marks a service order as paid by a sale. Runs inside the sale's transaction, before its lines are stored. */
export function attachSale(
  _orderId: number,
  _sale: { id: number; number: string; stamp: string },
  _settlement: OrderSettlement,
): void {
  // TODO(repairs): `serviceOrderForSale` refuses every sale that would get here.
}
