import { type Fields, textOf } from '../../../../common/fields'
import { recordOf, storedRecord } from '../../../../common/json'
import { roundCurrency, toCents } from '../../../../common/money'
import { methodDiscount } from '../../../../common/pricing/method-fees'
import type { SalePayload } from '../../../../common/selling/sale'
import { activePaymentMethod } from '../../../../main/payments/methods'
import type { Checkout } from '../../../../main/sale/checkout/checkout'
import type { DiscountAuthorization } from '../../../../main/sale/checkout/discount-authorization'
import { deliveryPreview524 } from '../../../../main/sale/checkout/document'
import { currentSession, prepareCheckout } from '../../../../main/sale/checkout/prepare'
import { validateSaleStockPolicy } from '../../../../main/sale/stock/stock-policy'
import { type AgreedDiscount, allowedSum, changedSums } from '../../common/changed-order'
import type { DeliveryMethod, DeliveryOrderDetail } from '../records'
import { centsIn } from '../values'
import { editedLines } from './edit'
import type { CheckoutSnapshot, PricedCheckout } from './snapshot'

type Priced = PricedCheckout & { authorization: Pick<DiscountAuthorization, 'token_hash'> | null }

const documents = ['tableId', 'onlineOrderId', 'quoteId', 'technicalOrderId', 'petshopContext']
const mostPieces = 10_000

/** A new order's cart; what comes from a table, a quote or a repair is charged there. */
export function plainCart(checkout: unknown): Fields {
  const cart = recordOf(checkout)
  if (documents.some(name => cart[name]))
    throw new Error('Conclua este atendimento no fluxo de origem antes de criar uma entrega.')
  return cart
}

export function askedItems(items: unknown): Fields[] {
  const asked = Array.isArray(items) ? items.map(recordOf) : []
  const isSound = ({ quantity }: Fields) => Number(quantity) > 0 && Number(quantity) <= mostPieces
  if (asked.length < 1 || asked.length > 100 || !asked.every(isSound))
    throw new Error('Confira os produtos e as quantidades do pedido.')
  return asked
}

/** A cart is priced as a sale of it would be, paid by this method with whatever it comes to. */
export function pricedCart(
  checkout: Fields,
  { method, customerId, requestId }: { method: DeliveryMethod; customerId: number; requestId: unknown },
): Priced {
  const payload = {
    ...checkout,
    customerId,
    // A discount that was promised to this very cart is still its own.
    requestId: textOf(requestId),
    payments: [{ methodCode: method.code, amount: 1_000_000, receivedAmount: 1_000_000 }],
    [deliveryPreview524]: true,
  }
  const priced = prepareCheckout(payload as unknown as SalePayload, currentSession())
  const { lines, subtotal, surcharge, discount, total, authorization } = priced
  return { lines, subtotal, fee: surcharge.amount, discount, total, agreed: agreedDiscount(priced), authorization }
}

/** What the way of paying takes off is told apart from the rest, for other goods will have another part of it. */
function agreedDiscount({ gross, discount, manualDiscount, discountMethodId }: Checkout): AgreedDiscount {
  const method = activePaymentMethod(discountMethodId, '')
  const byMethod = methodDiscount(method, roundCurrency(gross - manualDiscount))
  if (!method || toCents(manualDiscount + byMethod) !== toCents(discount)) return allowedSum(discount)
  const { discount_percent, discount_fixed } = method
  return { sum: manualDiscount, discount_percent, discount_fixed }
}

/** An order that is changed keeps the prices and the discount that were agreed on. */
export function pricedEdit(order: DeliveryOrderDetail, items: readonly Fields[], deliveryFee: unknown): Priced {
  // Whoever changes a sale that is still to be paid stands at an open drawer.
  currentSession()
  const lines = editedLines(order, items)
  validateSaleStockPolicy(lines, { allowNegative: false })
  const subtotal = roundCurrency(lines.reduce((sum, line) => sum + line.base_line_gross, 0))
  const fee = deliveryFee === undefined ? order.fee_cents / 100 : centsIn(deliveryFee) / 100
  if (fee > subtotal) throw new Error('A taxa de entrega não pode superar o valor dos produtos.')
  const { agreedDiscount: agreed } = storedRecord<CheckoutSnapshot>(order.checkout_json)
  return { lines, ...changedSums({ ...order, agreed }, subtotal, fee), authorization: null }
}
