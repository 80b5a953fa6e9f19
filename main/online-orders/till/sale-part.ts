import { idOf, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { emitPdvNotification } from '../../notifications/notify'
import type { SalePart, WrittenSale } from '../../sale/parts'
import { applyLocalOrderAction } from '../actions'
import { hasOwnNote } from '../fiscal-issue'
import { inboxRow } from '../inbox'
import { sendOrderNews } from '../outbox/background'
import { isCollectedAtTill, saleOfOrder } from '../sale-of-order'
import { onlineOrderForSale } from './order-sale'

/** An order that a till charges is paid for everybody, the driver above all; without that sale it waits for its payment again. */
export const onlineOrderSalePart: SalePart<{ orderId: string }> = {
  name: 'Pedido online',
  document: {
    isNamed: ({ onlineOrderId }) => textOf(onlineOrderId) !== '',
    read({ onlineOrderId, items }) {
      const orderId = textOf(onlineOrderId)
      return {
        ...onlineOrderForSale(orderId, items),
        origin: { orderId },
        columns: { online_order_id: orderId },
        hasNote: hasOwnNote(idOf(orderId)),
      }
    },
    // Charged by somebody else meanwhile, the order stays with that sale.
    whenPaid: document => (saleOfOrder(document.origin.orderId) ? null : document),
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
  takenBack({ online_order_id }, { by, reason }) {
    const id = idOf(online_order_id)
    if (hasOwnNote(id))
      emitPdvNotification({
        title: `A nota do pedido ${inboxRow(id)!.order_number} continua válida`,
        body: 'A venda foi cancelada, mas a nota é da loja online. Cancele-a no Fiscal, ou o imposto continua devido.',
        route: '/fiscal',
        type: 'error',
      })
    // What was paid on the site stays paid, and what is over stays over.
    const waits = isCollectedAtTill(id) && !['cancelled', 'refunded', 'rejected'].includes(inboxRow(id)!.status)
    if (waits) applyLocalOrderAction(id, 'mark_pending', { operator: by?.name, reason })
  },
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
