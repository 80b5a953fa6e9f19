import type { Fields } from '../../../common/fields'
import type { DocumentForSale } from '../../../main/sale/sale-line'

/** The mark by which the program itself, never the page, hands a delivery order to the sale. */
export const gasSaleToken522 = Symbol('gasSaleToken522')

/** Stands for "the program received this order's money"; the sale takes the order's own prices. */
export type DeliverySaleToken = { orderId: number }

/** What a delivery order charges, by its own prices. */
export function deliveryOrderForSale(_token: DeliverySaleToken): DocumentForSale {
  // TODO(gas): delivery orders cannot be made yet.
  throw new Error('A cobrança de entregas ainda não está disponível neste caixa.')
}

/** Checks the delivery data of a sale that is paid at the counter. */
export function validateDeliveryCheckout(_delivery: Fields): void {
  // TODO(gas): delivery orders cannot be made yet.
  throw new Error('A entrega pelo caixa ainda não está disponível. Conclua a venda como retirada.')
}

/** Refuses a receipt whose company or operator changed meanwhile. Runs first inside the sale's transaction. */
export function gasCheckSaleContext522(_token: DeliverySaleToken | null): void {
  // TODO(gas): nobody makes such a token yet.
}

/** Keeps goods that delivery orders hold out of other sales. Runs inside the sale's transaction. */
export function assertUnreservedStock(_lines: readonly Fields[], _orderId: number): void {
  // TODO(gas): there are no delivery orders, so nothing is held for one.
}

/** Marks the order as paid by this sale, or makes the order of a sale at the counter. Runs inside the sale's transaction. */
export function attachDelivery(_saleId: number, _origin: { token: DeliverySaleToken | null; delivery: unknown }): void {
  // TODO(gas): `validateDeliveryCheckout` refuses every sale that would get here with something to attach.
}
