/*
 * Words the steps that ended as refused in the outbox for the staff, in two forms. One emits a
 * notification as soon as a step is refused, the other gives the refused steps of the last day as
 * a list. Both go through one query and one wording, so the id and the text of a step agree in the
 * two.
 */
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { emitPdvNotification } from '../../notifications/notify'
import { leadingTo, orderRoute } from '../arriving/notice'
import type { OutboxRow } from './waiting-steps'

/** As the buttons say it. */
const words: Readonly<Record<string, string>> = {
  approve: 'Aceitar pedido',
  reject: 'Não aceitar',
  mark_paid: 'Pagamento no caixa',
  mark_pending: 'Pagamento pendente',
  prepare: 'Iniciar preparo',
  ready: 'Marcar pronto',
  out_for_delivery: 'Saiu para entregar',
  delivered: 'Marcar entregue',
  complete: 'Concluir',
  cancel: 'Cancelar',
}

type Refused = Pick<OutboxRow, 'id' | 'remote_id' | 'action' | 'last_error' | 'updated_at'> & {
  order_number: string | null
  order_status: string | null
}

/**
 * The condition becomes part of the SQL, so callers pass a fixed text and give the changing part
 * as the bound value. The LEFT JOIN keeps a step whose order isn't in the inbox: its number and
 * status are null then, and the title falls back to “#” and the remote id.
 */
const refused = (condition: string, value: string | number): Refused[] =>
  statement<Refused>(
    state.db,
    `SELECT step.id, step.remote_id, step.action, step.last_error, step.updated_at, order_number,
       inbox.status AS order_status
     FROM online_order_outbox step LEFT JOIN online_order_inbox inbox USING (remote_id)
     WHERE step.status = 'refused' AND step.${condition} ORDER BY step.id DESC LIMIT 20`,
  ).all(value)

function said({ id, remote_id, action, last_error, order_number, order_status }: Refused) {
  const order = `Pedido ${order_number || `#${remote_id}`}`
  // A refused “cancel” keeps the general title even where the order stands cancelled. The status
  // comes from the inbox, so the order has to be stored afresh before this is asked.
  const cancelled = order_status === 'cancelled' && action !== 'cancel'
  return {
    id: `order-refused-${id}`,
    title: cancelled ? `${order} foi cancelado` : `${order}: alteração não aceita`,
    body: `“${words[action] ?? action}” não foi registrado: ${last_error}`,
    type: 'error' as const,
  }
}

/** What somebody did with an order doesn't hold. Whoever cooks or packs by it has to know at once. */
export function tellRefused(stepId: number): void {
  for (const step of refused('id = ?', stepId)) emitPdvNotification({ ...said(step), ...leadingTo(step.remote_id) })
}

const dayMs = 86_400_000

/** The same for whoever was not there when it was told. */
export const refusedStepNotices = (): ImportantNotice[] =>
  refused('updated_at > ?', new Date(Date.now() - dayMs).toISOString()).map(step => {
    const { body, ...notice } = said(step)
    return {
      ...{ ...notice, message: body, category: 'failure', read: false },
      ...{ route: orderRoute(step.remote_id), createdAt: step.updated_at },
    }
  })
