import { idOf, textOf } from '../../../common/fields'
import { isCalledOff } from '../../../common/selling/order-steps'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import type { SalePart, WrittenSale } from '../../sale/parts'
import { applyLocalOrderAction } from '../actions'
import { onlineOrdersAway } from '../away'
import { hasOwnNote } from '../fiscal-issue'
import { inboxRow } from '../inbox'
import { sendOrderNews } from '../outbox/background'
import { hearOfOrder } from '../outbox/read-order'
import { alreadyPaid, calledOff, chargeOfOrder } from '../sale-of-order'
import { onlineOrderForSale } from './order-sale'

/** An order that a till charges is paid for everybody, the driver above all; without that sale it waits for its payment again. */
export const onlineOrderSalePart: SalePart<{ orderId: string }> = {
  name: 'Pedido online',
  document: {
    isNamed: ({ onlineOrderId }) => textOf(onlineOrderId) !== '',
    hear: ({ onlineOrderId }) => hearOfOrder(idOf(onlineOrderId)),
    read({ onlineOrderId, items }) {
      const orderId = textOf(onlineOrderId)
      assertNotCharged(orderId)
      return {
        ...onlineOrderForSale(orderId, items),
        origin: { orderId },
        columns: { online_order_id: orderId },
        hasNote: hasOwnNote(idOf(orderId)),
        away: `${onlineOrdersAway.kind}:${orderId}`,
      }
    },
    // Charged by somebody else meanwhile, the order stays with that payment; one that was cancelled stays so.
    whenPaid(document) {
      const { orderId } = document.origin
      const charge = chargeOfOrder(orderId)
      if (charge) return { document: null, paidTwice: alreadyPaid(orderId, charge) }
      const why = calledOff(orderId)
      return why ? { document: null, paidTwice: why, calledOff: true } : { document }
    },
  },
  stored(sale, { document }) {
    const id = idOf(document?.origin.orderId)
    if (id) markPaid(id, sale)
  },
  afterwards(_sale, _payload, { document }) {
    if (document) sendOrderNews()
  },
  obstacle({ online_order_id }, step) {
    if (!['issue note', 'correct goods'].includes(step) || !hasOwnNote(idOf(online_order_id))) return ''
    return `Este pedido já tem a nota que a loja online emitiu. ${
      step === 'issue note'
        ? 'Uma segunda nota cobraria o imposto duas vezes.'
        : 'Cancele a nota antes de alterar produtos.'
    }`
  },
  takenBack(sale, { by, reason }) {
    const id = idOf(sale.online_order_id)
    if (hasOwnNote(id))
      emitPdvNotification({
        title: `A nota do pedido ${inboxRow(id)!.order_number} continua válida`,
        body: 'A venda foi cancelada, mas a nota é da loja online. Cancele-a no Fiscal, ou o imposto continua devido.',
        route: '/fiscal',
        type: 'error',
      })
    // What somebody else has charged, too, stays paid, and what is over stays over.
    const order = inboxRow(id)
    if (order?.collection_status !== 'paid' || isCalledOff(order) || chargeOfOrder(id, sale)) return
    applyLocalOrderAction(id, 'mark_pending', { operator: by?.name, reason, saleId: textOf(sale.sync_uuid) })
  },
}

/** It is one sale, whoever charges it first. */
function assertNotCharged(orderId: string): void {
  const charge = chargeOfOrder(orderId)
  if (charge?.by === 'site') throw new Error(`${alreadyPaid(orderId, charge)} Não cobre outra vez.`)
  if (charge)
    throw new Error(
      'Este pedido online já foi lançado. Abra a venda existente para evitar cobrança e estoque duplicados.',
    )
}

function markPaid(id: number, { id: saleId, checkout: { operator, payments } }: WrittenSale): void {
  const order = inboxRow(id)
  if (!order || order.collection_status === 'paid') return
  applyLocalOrderAction(id, 'mark_paid', {
    operator: operator.name,
    operatorId: String(operator.id),
    paymentMethod: payments.map(({ method }) => method.name).join(' + '),
    paymentChannel: 'caixa',
    saleId: statement<string>(state.db, 'SELECT sync_uuid FROM sales WHERE id = ?').pluck().get(saleId),
  })
}
