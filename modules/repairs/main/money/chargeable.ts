import { isCharged } from '../../common/states'
import { orderRow } from '../orders/read'
import type { RepairOrderRow } from '../records'

/** An order whose money is still to come, or why there is none to take. */
export function chargeableOrder(id: unknown): RepairOrderRow {
  const order = orderRow(id)
  if (!order) throw new Error('A ordem de serviço vinculada não foi encontrada.')
  if (isCharged(order)) throw new Error(`A ordem ${order.order_number} já foi cobrada no caixa.`)
  if (order.status === 'cancelled' || order.status === 'delivered')
    throw new Error(`A ordem ${order.order_number} não pode ser cobrada no status atual.`)
  return order
}
