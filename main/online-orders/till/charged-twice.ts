import { textOf } from '../../../common/fields'
import { deviceRoleState } from '../../computer/role'
import { withHostCopy } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ImportantNotice } from '../../notifications/important'
import { isTakenBack, secondPaymentOf } from '../../sale/store/second-payment'
import { charging, orderPart } from '../sale-of-order'

type Charge = { id: number; number: string; sync_uuid: string; created_at: string; till: string }

const monthMs = 30 * 86_400_000

/**
 * Two tills have charged one order, and none of them can know of the other: the Host has the sales of both. It is told until
 * one of them is taken back.
 */
export function chargedTwiceNotices(): ImportantNotice[] {
  if (!deviceRoleState().isHost) return []
  const chargesOf = (order: string) => `FROM ${withHostCopy('sales')} WHERE online_order_id = ${order} AND ${charging}`
  const orders = statement<{ remote_id: number; order_number: string }>(
    state.db,
    `SELECT remote_id, order_number FROM online_order_inbox WHERE created_at > ? AND (SELECT count(*) ${chargesOf('CAST(remote_id AS TEXT)')}) > 1
     ORDER BY remote_id DESC LIMIT 20`,
  ).all(new Date(Date.now() - monthMs).toISOString().slice(0, 10))
  return orders.flatMap(({ remote_id, order_number }) => {
    const id = String(remote_id)
    // Whoever charged it here was told already.
    if (secondPaymentOf<{ orderId: string }>(orderPart, ({ orderId }) => orderId === id)) return []
    const sales = statement<Charge>(
      state.db,
      `SELECT id, number, sync_uuid, created_at, origin_device_name AS till ${chargesOf('?')} ORDER BY created_at`,
    ).all(id)
    // Its money may have gone back with its goods. What other tills returned so, only they know.
    const standing = sales.filter(sale => sale.id < 0 || !isTakenBack(sale.id))
    return standing.length > 1 ? noticeOf(order_number, remote_id, standing) : []
  })
}

function noticeOf(order: string, id: number, sales: readonly Charge[]): ImportantNotice {
  const names = sales.map(({ number, till }) => number + (textOf(till) && ` (${till})`))
  const last = sales.at(-1)!
  return {
    id: `paid-twice-order-${id}`,
    ...{ category: 'failure', type: 'error', title: 'Dinheiro a devolver', read: false, createdAt: last.created_at },
    message: `O pedido ${order} foi pago pelas vendas ${names.join(' e ')}. Cancele uma delas e devolva o dinheiro.`,
    route: `/vendas?sale=${last.id > 0 ? last.id : `remote:${last.sync_uuid}`}`,
  }
}
