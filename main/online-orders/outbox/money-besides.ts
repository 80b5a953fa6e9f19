import { type Fields, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { normalizeOrder } from '../order'
import { alreadyPaid, calledOff, isKnownMoney, paymentsOf } from '../sale-of-order'

type SaleOfStep = Pick<SaleRow, 'id' | 'number' | 'operator_name' | 'status' | 'sync_uuid'>

/** A sale whose customer has paid what was paid already, and how, or what was called off. */
export type ToGiveBack = { sale: SaleOfStep; how: string; calledOff?: boolean }

type MoneyBesides = {
  isSettled?: boolean
  toGiveBack?: ToGiveBack
  /** Of another register: the sale that holds the order now, of which the cloud hasn't heard. */
  heldBy?: number
}

/**
 * A till without a network charges an order that another one has charged, or that was paid on the site. Before the cloud
 * hears of a sale's money, or that it went back, it is asked whose payment it knows: that one stays. `isSettled`: it needs
 * no telling.
 */
export function moneyBesides(orderId: number, action: string, saleId: string, there: Fields): MoneyBesides {
  const sale = statement<SaleOfStep>(
    state.db,
    'SELECT id, number, operator_name, status, sync_uuid FROM sales WHERE sync_uuid = ?',
  ).get(saleId)
  if (!sale) return {}
  const isKnown =
    textOf(there.payment_collected_sale_id) === saleId && normalizeOrder(there).collection_status === 'paid'
  if (isKnown && action === 'mark_paid') return { isSettled: true }
  const [other] = paymentsOf(orderId, { besides: sale, order: there })
  const isOff = calledOff(orderId, there)
  if (!other && !isOff) return {}
  if (action !== 'mark_paid') {
    // This computer's own sales tell of their money themselves.
    const isUntold = other?.by === 'another till' && isKnownMoney(orderId, sale, there)
    return { isSettled: true, heldBy: isUntold ? other.sale?.id : undefined }
  }
  const isSettled = !other || normalizeOrder(there).collection_status === 'paid'
  if (['cancelled', 'refunded'].includes(sale.status)) return { isSettled }
  const how = other ? alreadyPaid(orderId, other) : isOff
  return { isSettled, toGiveBack: { sale, how, calledOff: !other } }
}
