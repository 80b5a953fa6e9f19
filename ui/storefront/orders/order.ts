import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import type { OrderAction } from '../../sales/actions/online/order'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { labelOf } from '../../shell/words/labels'
import { onlineOrderStatusLabels } from '../../shell/words/orders/labels'

/* One order of the online store, as its owner follows it. */

/** Also what one can ask for in the list. */
export const storeOrderStatusLabels = {
  created: 'Recebido',
  awaiting_payment: 'Aguardando pagamento',
  paid: 'Pago',
  awaiting_proof: 'Aguardando comprovante',
  confirmed: 'Confirmado',
  preparing: 'Preparando',
  ready: 'Pronto para retirada',
  completed: 'Concluído',
  cancelled: 'Cancelado',
  refunded: 'Reembolsado',
  failed: 'Falhou',
} as const

/** Steps that other screens take have their words there. */
export const statusLabelOf = (status: string): string =>
  labelOf(storeOrderStatusLabels, status) ?? labelOf(onlineOrderStatusLabels, status) ?? status

export function statusTypeOf(status: string): NoticeType {
  if (['paid', 'completed', 'ready'].includes(status)) return 'success'
  return ['cancelled', 'failed', 'refunded'].includes(status) ? 'error' : 'warning'
}

/** All that the channel said of it, with what this computer knows on top. */
export const listedOrder = (row: Fields): Fields => ({
  ...storedRecord<Fields>(row.order_json),
  ...row,
  id: idOf(row.remote_id) || idOf(row.id),
})

export type Step = { action: OrderAction; label: string }

const gone = ['delivered', 'completed', 'cancelled', 'refunded', 'rejected']

/** The usual next step; none where nothing is left to do. */
export function nextStepOf({ status }: Fields): Step | undefined {
  const now = textOf(status)
  if (now === 'confirmed') return { action: 'prepare', label: 'Preparar' }
  if (now === 'preparing') return { action: 'ready', label: 'Pronto' }
  if (['ready', 'out_for_delivery'].includes(now)) return { action: 'complete', label: 'Entregue' }
  return gone.includes(now) ? undefined : { action: 'approve', label: 'Confirmar' }
}

export const mayCancel = ({ status }: Fields): boolean => !gone.includes(textOf(status))

export const hasNote = ({ fiscal_status }: Fields): boolean =>
  ['issued', 'authorized', 'approved'].includes(textOf(fiscal_status))

export const noteText = (order: Fields): string =>
  hasNote(order) ? 'emitida' : textOf(order.fiscal_status) || 'sem nota'
