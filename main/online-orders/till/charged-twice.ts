import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import { withHostCopy } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { isTakenBack, secondPaymentOf } from '../../sale/store/second-payment'
import { charging, type OrderPayment, orderPart, paymentsOf } from '../sale-of-order'

const monthMs = 30 * 86_400_000

/**
 * Two tills have charged one order, and none of them can know of the other: the Host has the sales of both. It is told until
 * one of them is taken back.
 */
export function chargedTwiceNotices(): ImportantNotice[] {
  if (!deviceRoleState().isHost) return []
  const orders = statement<{ remote_id: number; order_number: string }>(
    state.db,
    `SELECT remote_id, order_number FROM online_order_inbox WHERE created_at > ? AND (
       SELECT count(*) FROM ${withHostCopy('sales')} WHERE online_order_id = CAST(remote_id AS TEXT) AND ${charging}) > 1
     ORDER BY remote_id DESC LIMIT 20`,
  ).all(new Date(Date.now() - monthMs).toISOString().slice(0, 10))
  return orders.flatMap(({ remote_id, order_number }) => {
    const id = String(remote_id)
    // Whoever charged it here was told already.
    if (secondPaymentOf<{ orderId: string }>(orderPart, ({ orderId }) => orderId === id)) return []
    // Its money may have gone back with its goods. What other tills returned so, only they know.
    const standing = paymentsOf(remote_id).filter(({ by, sale }) => by === 'another till' || !isTakenBack(sale!.id))
    return standing.length > 1 ? noticeOf(order_number, remote_id, standing) : []
  })
}

function noticeOf(order: string, id: number, payments: readonly OrderPayment[]): ImportantNotice {
  const sales = payments
    .map(({ by, sale }) => ({ ...sale!, isOwn: by === 'own sale' }))
    .sort((one, other) => one.created_at.localeCompare(other.created_at))
  const names = sales.map(({ number, till }) => number + (textOf(till) && ` (${till})`))
  const last = sales.at(-1)!
  return {
    id: `paid-twice-order-${id}`,
    ...{ category: 'failure', type: 'error', title: 'Dinheiro a devolver', read: false, createdAt: last.created_at },
    message: `O pedido ${order} foi pago pelas vendas ${names.join(' e ')}. Cancele uma delas e devolva o dinheiro.`,
    route: `/vendas?sale=${last.isOwn ? last.id : `remote:${last.sync_uuid}`}`,
  }
}
