import type { Fields } from '../../../../common/fields'
import { toCents } from '../../../../common/money'
import { customerById } from '../../../../main/customers/save'
import { Failure } from '../../../../main/frame/failure'
import type { WrittenSale } from '../../../../main/sale/parts'
import { isLive, rememberAddress } from '../customers/data'
import { attachSale } from '../money/attach'
import { paidBy } from '../orders/methods'
import { orderNumber } from '../orders/read'
import { orderOfRequest } from '../orders/write'
import { assertNamed, checkoutRequest } from './save'
import { type DeliveryData, validateCheckout } from './validate'
import { writeCheckout } from './write'

/** Asked before the money: whoever registers a cart twice takes its money at the counter and again at the door. */
export function deliveryToPay(delivery: Fields, requestId: unknown): DeliveryData {
  const data = validateCheckout(delivery)
  assertNamed(requestId)
  assertNoOrderWaits(requestId)
  return data
}

/** The answer to its saving was lost, and the till doesn't know that the cart waits as an order. */
export function assertNoOrderWaits(requestId: unknown): void {
  const waiting = orderOfRequest(checkoutRequest(requestId))
  if (waiting)
    throw new Failure(
      'DELIVERY_WAITS',
      `Esta venda já é o pedido ${orderNumber(waiting.id)}, que ${
        waiting.sale_id ? 'já foi pago. Confira-o' : 'aguarda pagamento. Receba-o'
      } em “Entregas”.`,
      { orderId: waiting.id },
    )
}

/** The order of a cart that was paid at the counter: born paid, it waits for a driver. Part of the sale's transaction. */
export function writePaidOrder(data: DeliveryData, { id: saleId, stamp, checkout }: WrittenSale): void {
  const { payments, requestId, payload, lines, subtotal, surcharge, discount, total } = checkout
  if (payments.some(({ method }) => method.kind === 'credit'))
    throw new Error('Receba o pagamento antes de registrar uma entrega paga.')
  const method = paidBy(payments.map(({ method: { code, name }, amount }) => ({ code, name, amount })))
  // Whoever was deleted after having paid still gets the goods.
  if (isLive(customerById(data.customer.id))) rememberAddress(data.customer.id, data.customer)
  const orderId = writeCheckout({
    data,
    priced: { lines, subtotal, fee: surcharge.amount, discount, total },
    terms: { payment_timing: 'now', method_code: method.code, method_name: method.name, change_for_cents: 0 },
    choices: payload,
    order: checkoutRequest(requestId),
    saleId,
    stamp,
  })
  const received = payments.reduce((sum, payment) => sum + toCents(handedOver(payment)), 0)
  const change = received - payments.reduce((sum, { amount }) => sum + toCents(amount), 0)
  attachSale(orderId, saleId, { methodCode: method.code, methodName: method.name, received, change }, stamp)
}

type Payment = WrittenSale['checkout']['payments'][number]

const handedOver = ({ method, amount, received }: Payment) => (method.kind === 'cash' ? received : amount)
