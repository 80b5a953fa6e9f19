import { type Fields, idOf, textOf } from '../../../common/fields'
import { storedRecord } from '../../../common/json'
import { type OrderStep, orderStepName } from '../../../common/selling/order-steps'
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

/** Here the steps have shorter names. */
const shortNames: Record<string, string> = {
  'Aceitar pedido': 'Confirmar',
  'Iniciar preparo': 'Preparar',
  'Marcar pronto': 'Pronto',
  'Confirmar retirada': 'Entregue',
}

export function storeStepName(order: Fields, step: OrderStep): string {
  const name = orderStepName(order, step)
  return shortNames[name] ?? name
}

export const hasNote = ({ fiscal_status }: Fields): boolean =>
  ['issued', 'authorized', 'approved'].includes(textOf(fiscal_status))

export const noteText = (order: Fields): string =>
  hasNote(order) ? 'emitida' : textOf(order.fiscal_status) || 'sem nota'
