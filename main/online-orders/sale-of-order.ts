import { idOf } from '../../common/fields'
import { storedRecord } from '../../common/json'
import { withHostCopy } from '../database/schema/history-names'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { inboxRow } from './inbox'

/** A sale that charged an order. One of another register has a number below 0. */
export type OrderSale = { id: number; number: string }

/** A sale that was taken back charges nothing: its order waits for its payment again. */
const charging = "online_order_id <> '' AND status NOT IN ('cancelled', 'refunded')"

/** The sale that charged an order, at whichever register this computer knows of; null while it waits for its payment. */
export function saleOfOrder(orderId: unknown): OrderSale | null {
  const id = idOf(orderId)
  const sale =
    id &&
    statement<OrderSale>(
      state.db,
      `SELECT id, number FROM ${withHostCopy('sales')} WHERE online_order_id = ? AND ${charging} LIMIT 1`,
    ).get(String(id))
  return sale || null
}

/** A till took the money of this order: only the Host has the sales of all, and others know it by the order alone. */
export function isCollectedAtTill(orderId: unknown): boolean {
  const { collection_status, payment_collected_channel } = storedRecord(inboxRow(idOf(orderId))?.order_json)
  return collection_status === 'paid' && payment_collected_channel === 'caixa'
}

export const isChargedElsewhere = (orderId: unknown): boolean => !saleOfOrder(orderId) && isCollectedAtTill(orderId)

/** The numbers of all orders that were charged, as a query. Tables and marketplaces write names of their own there. */
export const chargedOrders = `SELECT DISTINCT CAST(online_order_id AS INTEGER) FROM ${withHostCopy('sales')}
  WHERE ${charging} AND online_order_id NOT GLOB '*[^0-9]*' AND online_order_id NOT GLOB '0*'`

/** The same, lowest first. Their goods have left the stock with their sales. */
export const chargedOrderIds = (): number[] => statement<number>(state.db, `${chargedOrders} ORDER BY 1`).pluck().all()
