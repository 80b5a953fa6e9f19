import { storedRecord } from '../../../../common/json'
import { roundCurrency } from '../../../../common/money'
import { isReturnableSaleCharge } from '../../../../common/selling/line-kinds'
import type { SalePayload } from '../../../../common/selling/sale'
import { activePaymentMethod } from '../../../../main/payments/methods'
import { type Agreed, sealed } from '../../../../main/sale/agreement/seal'
import { surchargeOf, withSurcharge } from '../../../../main/sale/pricing/totals'
import type { SaleLine } from '../../../../main/sale/sale-line'
import { resolveVendor } from '../../../../main/team/vendor'
import type { CheckoutSnapshot } from '../checkout/snapshot'
import type { DeliveryOrderDetail } from '../records'
import { buyerOf } from './buyer'

export type Receipt = { methodCode: string; methodName: string; received: number; change: number }

/**
 * The sale that takes an order's money, as it was agreed when the order was made: only the payment, the drawer, the
 * company and the operator can refuse it now.
 */
export function saleOfOrder(order: DeliveryOrderDetail, lines: readonly SaleLine[], receipt: Receipt): SalePayload {
  const snapshot = storedRecord<CheckoutSnapshot>(order.checkout_json)
  const requestId = `gas522:${order.request_id}`
  const fee = order.fee_cents / 100
  const total = order.total_cents / 100
  const discount = order.discount_cents / 100
  const asked = {
    surchargeMode: 'fixed' as const,
    surchargeValue: fee,
    surchargeCategory: 'freight' as const,
    surchargeLabel: snapshot.surchargeLabel || 'Taxa de entrega',
  }
  const payload: SalePayload = {
    ...asked,
    items: [],
    requestId,
    customerId: order.customer_id,
    ...buyerOf(order.customer),
    includeCustomerDocument: snapshot.includeCustomerDocument === true,
    customerDocument: snapshot.customerDocument ?? '',
    saleChannel: 'gas_delivery',
    fulfillmentType: 'delivery',
    printAfterSale: false,
    fiscalRequired: false,
    displayedCheckoutTotal: total,
    payments: [{ methodCode: receipt.methodCode, amount: total, receivedAmount: receipt.received / 100 }],
  }
  const subtotal = roundCurrency(lines.reduce((sum, line) => sum + line.base_line_gross, 0))
  const surcharge = surchargeOf(payload, subtotal)
  const gross = roundCurrency(subtotal + surcharge.amount)
  // Once it is stored, nothing would pay this order any more.
  if (roundCurrency(gross - discount) !== total)
    throw new Error('O total da venda difere do pedido. Confira os produtos e encargos.')
  const agreed: Agreed = {
    settledAt: Date.now(),
    document: deliveryDocument({ orderId: order.id, receipt }),
    lines: withSurcharge(lines, surcharge).map(({ product, variant, ...line }) => line),
    goods: [],
    onCredit: false,
    subtotal,
    surcharge,
    gross,
    partDiscounts: {},
    partTerms: {},
    documentDiscount: discount,
    manualDiscount: 0,
    discount,
    // However the customer pays in the end: what the agreed method gave stays.
    discountMethodId: activePaymentMethod(0, receipt.methodCode)?.id ?? null,
    total,
    paidBefore: 0,
    authorization: null,
    credit: null,
    fiscal: { required: false, documentType: 'non_fiscal', settlement: null },
    vendorId: resolveVendor(),
    // Who was charged for no container owes it.
    depositMode: lines.some(isReturnableSaleCharge) ? 'paid' : 'unpaid',
  }
  return { ...payload, agreement: sealed(agreed, requestId) }
}

/** By which the sale knows what it was made for. */
export const deliveryDocument = <Origin>(origin: Origin) => ({
  part: 'Entregas',
  origin,
  columns: { sale_channel: 'gas_delivery' },
  decided: true,
  prepared: true,
})
