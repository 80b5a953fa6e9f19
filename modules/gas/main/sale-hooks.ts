import type { Fields } from '../../../common/pricing/fields'

/** Marks by which the program itself, never the page, hands a delivery order to the sale. */
export const gasSaleToken522 = Symbol('gasSaleToken522')
export const deliveryPreview524 = Symbol('deliveryPreview524')

/** Stands for "the program received this order's money"; the sale takes the order's own prices. */
export type DeliverySaleToken = { orderId: number }

/** Checks the delivery data of a sale that is paid at the counter. */
export function validateDeliveryCheckout(_delivery: Fields): void {
  // TODO(gas): delivery orders cannot be made yet.
  throw new Error('A entrega pelo caixa ainda não está disponível. Conclua a venda como retirada.')
}

/** Keeps goods that delivery orders hold out of other sales. Runs first inside the sale's transaction. */
export function assertUnreservedStock(_lines: readonly Fields[], _orderId: number): void {
  // TODO(gas): there are no delivery orders, so nothing is held for one.
}
