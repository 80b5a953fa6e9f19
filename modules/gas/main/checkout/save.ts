/*
 * Saves a cart as a delivery order, new or edited, and returns the order as it is then stored.
 * Everything that can be refused by looking at the input is checked first; availability, the
 * discount's authorization, the address and the order itself then follow in one transaction. The
 * request id ties a cart to its order, so saving the same cart again finds the first order instead
 * of writing a second.
 */
import { type Fields, idOf, textOf } from '../../../../common/fields'
import { storedRecord } from '../../../../common/json'
import { toCents } from '../../../../common/money'
import { durably } from '../../../../main/database/durable'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { consumeDiscountAuthorization } from '../../../../main/sale/checkout/discount-authorization'
import { saleOfRequest } from '../../../../main/sale/store/store-sale'
import { deliveriesChanged } from '../changed'
import { rememberAddress } from '../customers/data'
import { deliveryMethod } from '../orders/methods'
import { checkVersion, deliveryOrder } from '../orders/read'
import { orderOfRequest } from '../orders/write'
import type { DeliveryOrderDetail } from '../records'
import { validateAvailability } from '../stock/reserved'
import { deliveryStock524 } from '../stock/units'
import { centsIn } from '../values'
import { askedItems, plainCart, pricedCart, pricedEdit } from './price'
import { validateCheckout } from './validate'
import { writeCheckout } from './write'

/**
 * 'abc' becomes 'pos524:abc'. Orders paid at the counter use the same key, so both ways find each
 * other's orders.
 */
export const checkoutRequest = (requestId: unknown): string => `pos524:${textOf(requestId).slice(0, 140)}`

/** By its request a cart is known again; without one every other would be taken for it. */
export function assertNamed(requestId: unknown): void {
  if (!textOf(requestId)) throw new Error('Identificação do atendimento ausente. Reabra o pagamento.')
}

/** A cart that is paid at the door: it waits with its goods held, and becomes a sale when the money is there. */
export function saveCheckout(input: Fields): DeliveryOrderDetail {
  const data = validateCheckout(input)
  const requestId = textOf(input.requestId)
  assertNamed(requestId)
  // An id in the input means an edit; without one the cart is new.
  const existing = idOf(input.id) ? deliveryOrder(input.id) : undefined
  if (existing) assertEditable(existing, input.version)
  else {
    // A repeated saving gets the stored order back, without pricing it or writing anything again.
    const known = orderOfRequest(checkoutRequest(requestId))
    if (known) return deliveryOrder(known.id)
    assertUnsold(requestId)
  }

  // An edit takes its choices from the stored cart and only its items from the form.
  const cart = existing ? storedRecord(existing.checkout_json) : plainCart(input.checkout)
  const items = askedItems(existing ? input.items : cart.items)
  const method = deliveryMethod(input.methodCode)
  // The method enters the price of a new cart only. An edit keeps the agreed discount, even when
  // `terms` below gets another method.
  const priced = existing
    ? pricedEdit(existing, items, input.deliveryFee)
    : pricedCart(cart, { method, customerId: data.customer.id, requestId })
  if (priced.lines.some(line => line.product_type === 'service'))
    throw new Error('Entrega aceita mercadorias. Registre serviços pelo atendimento normal.')
  const total = toCents(priced.total)
  // Two cents of rounding are let through: 100.00 shown against 100.02 passes, 100.03 is refused.
  // An edit has no shown total to compare.
  if (!existing && Math.abs(toCents(cart.displayedCheckoutTotal) - total) > 2)
    throw new Error('O total mudou durante a conferência. Reabra o pagamento e confira os valores.')
  // Zero means that no change was asked for, and any other method than cash ignores the field. For
  // a total of 50.00, 49.99 is refused and 50.00 accepted.
  const changeFor = method.kind === 'cash' ? centsIn(input.changeFor) : 0
  if (changeFor && changeFor < total) throw new Error('Troco para deve ser igual ou maior que o total.')

  const terms = {
    payment_timing: input.paymentTiming === 'now' ? 'now' : 'delivery',
    method_code: method.code,
    method_name: method.name,
    change_for_cents: changeFor,
  } as const
  const stamp = now()
  const id = durably(state.db, () => {
    validateAvailability(deliveryStock524(priced.lines), existing?.id)
    // In the order's own transaction: one that is refused leaves the discount usable.
    if (priced.authorization) useUp(priced.authorization, stamp)
    rememberAddress(data.customer.id, data.customer)
    // An edit hands over the order itself, a new cart the key under which it will be found.
    const order = existing ?? checkoutRequest(requestId)
    return writeCheckout({ data, priced, terms, choices: cart, order, stamp })
  })
  // Only after the transaction, so nobody is told of an order that was refused.
  deliveriesChanged()
  return deliveryOrder(id)
}

function assertEditable(order: DeliveryOrderDetail, seen: unknown): void {
  checkVersion(order, seen)
  // Waiting alone isn't enough: an order paid at the counter waits for its driver too, but already
  // has a sale.
  if (order.status !== 'waiting' || order.sale_id)
    throw new Error('Somente pedidos pendentes aguardando saída podem ser editados.')
}

/** The answer to its payment was lost: saved as an order as well, the same cart would be sold twice. */
function assertUnsold(requestId: string): void {
  const sale = saleOfRequest(requestId)
  if (sale) throw new Error(`Esta venda já está gravada com o número ${sale.number}. Não a registre de novo.`)
}

/**
 * Reached by new carts only, as an edit is priced without an authorization. Throwing here ends the
 * transaction around it, so no order is written.
 */
function useUp(authorization: { token_hash: string }, stamp: string): void {
  try {
    consumeDiscountAuthorization(authorization, stamp)
  } catch {
    throw new Error('A autorização do desconto expirou. Autorize novamente.')
  }
}
