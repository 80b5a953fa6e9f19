/*
 * Cancels a service order, keeping the row and its history entry together in one `durably` call
 * and writing the audit note after it.
 */
import { type Fields, textOf } from '../../../../common/fields'
import { durably } from '../../../../main/database/durable'
import { repairOrders } from '../../../../main/database/schema/repairs'
import { updateRow } from '../../../../main/database/write-row'
import { audit } from '../../../../main/frame/audit'
import { now } from '../../../../main/frame/clock'
import { quietly } from '../../../../main/frame/quietly'
import { state } from '../../../../main/frame/state'
import { chargeableOrder } from '../money/chargeable'
import { noteEvent, operatorName } from './events'

export function cancelOrder({ id: asked, reason: given }: Fields): { ok: true } {
  const order = chargeableOrder(asked)
  const reason = textOf(given).slice(0, 1000)
  const stamp = now()
  // Earlier notes are kept and the reason goes on a line of its own below them. The expression
  // trims plain spaces at both ends, not line breaks.
  const notes = `${order.notes}\n${reason || 'Cancelada pelo operador.'}`.replace(/^ +| +$/g, '')
  durably(state.db, () => {
    updateRow(state.db, repairOrders, order.id, { status: 'cancelled', notes, updated_at: stamp })
    noteEvent(order.id, { status: 'cancelled', note: reason || 'Ordem cancelada.', stamp, by: operatorName() })
  })
  // Stands outside the `durably` call, so the cancelling is already done when the audit is
  // attempted.
  quietly('Auditoria da assistência', () =>
    audit(state.currentOperator?.id, 'technical.work_order.cancelled', {
      id: order.id,
      orderNumber: order.order_number,
    }),
  )
  return { ok: true }
}
