import { idOf, textOf } from '../../../common/fields'
import { isCalledOff } from '../../../common/selling/order-steps'
import { emitPdvNotification } from '../../notifications/notify'
import type { SalePart } from '../../sale/parts'
import { applyLocalOrderAction } from '../actions'
import { onlineOrdersAway } from '../away'
import { hasOwnNote } from '../fiscal-issue'
import { inboxRow } from '../inbox'
import { sendOrderNews } from '../outbox/background'
import { hearOfOrder } from '../outbox/read-order'
import { alreadyPaid, calledOff, orderPart, paymentsOf } from '../sale-of-order'
import { onlineOrderForSale } from './order-sale'
import { holdOrder, tellPaid } from './tell-paid'

/** An order that a till charges is paid for everybody, the driver above all; without that sale it waits for its payment again. */
export const onlineOrderSalePart: SalePart<{ orderId: string }> = {
  name: orderPart,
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
      const [payment] = paymentsOf(orderId)
      if (payment) return { document: null, paidTwice: alreadyPaid(orderId, payment) }
      const why = calledOff(orderId)
      return why ? { document: null, paidTwice: why, calledOff: true } : { document }
    },
  },
  stored(sale, { document }) {
    const id = idOf(document?.origin.orderId)
    const order = inboxRow(id)
    if (order && order.collection_status !== 'paid') tellPaid(id, sale.id)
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
    const order = inboxRow(id)
    if (order?.collection_status !== 'paid' || isCalledOff(order)) return
    // What somebody else has charged, too, stays paid, and the cloud knows by whom.
    const [other] = paymentsOf(id, { besides: sale })
    if (other?.sale) tellPaid(id, other.sale.id)
    if (!other)
      applyLocalOrderAction(id, 'mark_pending', { operator: by?.name, reason, saleId: textOf(sale.sync_uuid) })
  },
  holding: {
    holderOf: ({ orderId }) => paymentsOf(orderId).find(({ by }) => by === 'own sale')?.sale?.id ?? null,
    handOver: ({ orderId }, { to, stamp }) => holdOrder(to.id, orderId, stamp),
    // A sale that never had the order has told nobody of its money.
    isPaidBesides: ({ orderId }, sale) =>
      paymentsOf(orderId, { besides: sale.online_order_id ? sale : undefined }).length > 0,
  },
}

/** It is one sale, whoever charges it first. */
function assertNotCharged(orderId: string): void {
  const [payment] = paymentsOf(orderId)
  if (payment?.by === 'site') throw new Error(`${alreadyPaid(orderId, payment)} Não cobre outra vez.`)
  if (payment)
    throw new Error(
      'Este pedido online já foi lançado. Abra a venda existente para evitar cobrança e estoque duplicados.',
    )
}
