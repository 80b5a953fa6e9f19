/*
 * Creates an order, or rewrites one that is still waiting, from the raw fields of a request. It
 * first settles which case it has: an order with checkout_json goes to saveCheckout, and a request
 * that has its order already gets that one back. Otherwise the input is checked and priced, then
 * written in a single transaction, and the change is announced after the commit.
 */
import { type Fields, idOf } from '../../../../common/fields'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { assertDeliveriesHere } from '../access'
import { deliveriesChanged } from '../changed'
import { saveCheckout } from '../checkout/save'
import { customerData, liveCustomer, rememberAddress } from '../customers/data'
import type { DeliveryOrderDetail, DeliveryOrderRow } from '../records'
import { validateAvailability } from '../stock/reserved'
import { centsIn, shortText, wantedAt } from '../values'
import { noteEvent } from './events'
import { orderLines, writeLines } from './lines'
import { deliveryMethod } from './methods'
import { checkVersion, deliveryOrder } from './read'
import { orderOfRequest, writeOrder } from './write'

/** An order of whole pieces, or a change of one. Those from the till are changed as they were made: priced like a sale. */
export function saveOrder(input: Fields): DeliveryOrderDetail {
  assertDeliveriesHere()
  const existing = idOf(input.id) ? deliveryOrder(input.id) : undefined
  if (existing?.checkout_json) return saveCheckout(input)
  const requestId = shortText(input.requestId, 80)
  if (!requestId) throw new Error('Identificação do pedido ausente.')
  // A new order sent twice with the same requestId gives the first one again instead of a second.
  // An edit skips this, as its version guards it.
  const known = existing ? undefined : orderOfRequest(requestId)
  if (known) return deliveryOrder(known.id)
  if (existing) {
    checkVersion(existing, input.version)
    if (existing.status !== 'waiting' || existing.sale_id)
      throw new Error('Somente pedidos aguardando saída e ainda não pagos podem ser editados.')
  }

  const customerId = liveCustomer(idOf(input.customerId), 'Selecione um cliente ativo.').id
  const customer = customerData(input.customer as Fields)
  const method = deliveryMethod(input.methodCode)
  const lines = orderLines(input.items, existing)
  const subtotal = lines.reduce((sum, line) => sum + line.total_cents, 0)
  // Products of 11000 cents with a fee of 500 make a total of 11500. A fee as high as the products
  // still passes.
  const fee = centsIn(input.deliveryFee)
  if (fee > subtotal) throw new Error('A taxa de entrega não pode superar o valor dos produtos.')
  const total = subtotal + fee
  const { paymentTiming } = input
  if (paymentTiming !== 'now' && paymentTiming !== 'delivery')
    throw new Error('Escolha pagamento na hora ou na entrega.')
  // Zero means that no change is wanted, and ways of paying other than cash get it whatever was
  // sent. With a total of 11500, 11500 and 20000 pass, 10000 throws.
  const changeFor = method.kind === 'cash' ? centsIn(input.changeFor) : 0
  if (changeFor && changeFor < total) throw new Error('O valor para troco deve ser igual ou maior que o total.')
  const stamp = now()
  const row: Partial<DeliveryOrderRow> = {
    customer_id: customerId,
    customer_json: JSON.stringify(customer),
    payment_timing: paymentTiming,
    method_code: method.code,
    method_name: method.name,
    change_for_cents: changeFor,
    subtotal_cents: subtotal,
    fee_cents: fee,
    total_cents: total,
    notes: shortText(input.notes, 1000),
    scheduled_at: wantedAt(input.scheduledAt, 'Confira a data e hora da entrega.'),
  }

  const id = state.db.transaction(() => {
    // A throw here or in a later step rolls everything back, the remembered address included.
    validateAvailability(lines, existing?.id)
    rememberAddress(customerId, customer)
    // The type decides: an existing order is updated with its version raised by one, a string
    // inserts a new order under that request.
    const orderId = writeOrder(row, existing ?? requestId, stamp)
    writeLines(orderId, lines)
    noteEvent(existing ? 'Pedido editado' : 'Pedido criado', { orderId }, stamp)
    return orderId
  })()
  deliveriesChanged()
  return deliveryOrder(id)
}
