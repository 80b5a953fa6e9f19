import { type Fields, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { normalizeOrder } from '../order'
import { alreadyPaid, calledOff, chargeOfOrder, isKnownMoney, type OrderCharge } from '../sale-of-order'

type SaleOfStep = Pick<SaleRow, 'id' | 'number' | 'operator_name' | 'status' | 'sync_uuid'>

/** A sale whose customer has paid what was paid already, and how, or what was called off. */
export type PaidTwice = { sale: SaleOfStep; how: string; calledOff?: boolean }

type MoneyBesides = {
  isSettled?: boolean
  paidTwice?: PaidTwice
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
  const other = chargeOfOrder(orderId, sale, there)
  const isOff = calledOff(orderId, there)
  if (!other && !isOff) return {}
  if (action !== 'mark_paid') return { isSettled: true, heldBy: holderUnknownTo(there, orderId, sale, other) }
  const isSettled = !other || normalizeOrder(there).collection_status === 'paid'
  if (['cancelled', 'refunded'].includes(sale.status)) return { isSettled }
  const how = other ? alreadyPaid(orderId, other) : isOff
  return { isSettled, paidTwice: { sale, how, calledOff: !other } }
}

/** This computer's own sales tell of their money themselves. */
function holderUnknownTo(
  there: Fields,
  orderId: number,
  sale: SaleOfStep,
  other: OrderCharge | null,
): number | undefined {
  const holder = other?.sale?.id ?? 0
  return holder < 0 && isKnownMoney(orderId, sale, there) ? holder : undefined
}
