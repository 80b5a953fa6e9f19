import { sales } from '../../database/schema/sales'
import { updateRow } from '../../database/write-row'
import { state } from '../../frame/state'
import { applyLocalOrderAction } from '../actions'
import { collectedBy } from '../outbox/collected'

/** An order is paid for everybody, by this sale. One of another register has a number below 0. */
export const tellPaid = (orderId: number, saleId: number) =>
  applyLocalOrderAction(orderId, 'mark_paid', collectedBy(saleId))

/** A sale that had paid for an order without having it has it now. */
export const holdOrder = (saleId: number, orderId: string, stamp: string): void =>
  updateRow(state.db, sales, saleId, { online_order_id: orderId, synced_at: null, updated_at: stamp })
