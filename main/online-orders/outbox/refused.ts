import { emitPdvNotification } from '../../notifications/notify'
import { inboxRow } from '../inbox'
import { leadingTo } from '../notice'
import type { OutboxRow } from '../waiting-steps'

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

/** What somebody did with an order doesn't hold. Whoever cooks or packs by it has to know at once. */
export function tellRefused({ remote_id, action }: OutboxRow, why: string): void {
  const order = inboxRow(remote_id)
  const number = order?.order_number || `#${remote_id}`
  const cancelled = order?.status === 'cancelled' && action !== 'cancel'
  emitPdvNotification({
    title: cancelled ? `Pedido ${number} foi cancelado` : `Pedido ${number}: alteração não aceita`,
    body: `“${words[action] ?? action}” não foi registrado: ${why}`,
    type: 'error',
    ...leadingTo(remote_id),
  })
}
