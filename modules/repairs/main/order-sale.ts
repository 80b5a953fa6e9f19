/** Refuses a service order that cannot be charged. */
export function validateCheckout(_orderId: number): void {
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
  // TODO(repairs): `validateCheckout` refuses every sale that would get here.
}
