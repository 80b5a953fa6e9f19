import type { Fields } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { normalizeOrder } from '../order'
import { alreadyPaid, calledOff, chargeOfOrder } from '../sale-of-order'

type SaleOfStep = Pick<SaleRow, 'id' | 'number' | 'operator_name' | 'status'>

/** A sale whose customer has paid what was paid already, and how, or what was called off. */
export type PaidTwice = { sale: SaleOfStep; how: string; calledOff?: boolean }

/**
 * A till without a network charges an order that another one has charged, or that was paid on the site. Before the cloud
 * hears of a sale's money, or that it went back, it is asked whose payment it knows: that one stays. `isSettled`: it needs
 * no telling.
 */
export function moneyBesides(
  orderId: number,
  action: string,
  saleId: string,
  there: Fields,
): { isSettled?: boolean; paidTwice?: PaidTwice } {
  const sale = statement<SaleOfStep>(
    state.db,
    'SELECT id, number, operator_name, status FROM sales WHERE sync_uuid = ?',
  ).get(saleId)
  if (!sale) return {}
  const other = chargeOfOrder(orderId, sale, there)
  const isOff = calledOff(orderId, there)
  if (!other && !isOff) return {}
  if (action !== 'mark_paid') return { isSettled: true }
  const isSettled = !other || normalizeOrder(there).collection_status === 'paid'
  if (['cancelled', 'refunded'].includes(sale.status)) return { isSettled }
  const how = other ? alreadyPaid(orderId, other) : isOff
  return { isSettled, paidTwice: { sale, how, calledOff: !other } }
}
