import { withHostCopy } from '../../database/schema/history-names'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** What a sale tells of an order's money. */
export type Collected = {
  /** By the name that every computer has for it. */
  saleId: string
  operator: string
  operatorId: string
  paymentMethod: string
  paymentChannel: 'caixa'
}

/** A sale of another register has a number below 0. */
export const collectedBy = (saleId: number): Collected =>
  statement<Collected>(
    state.db,
    `SELECT sync_uuid AS saleId, operator_name AS operator, COALESCE(operator_id, '') AS operatorId,
       (SELECT group_concat(method_name, ' + ') FROM ${withHostCopy('sale_payments')} WHERE sale_id = sale.id)
         AS paymentMethod, 'caixa' AS paymentChannel
     FROM ${withHostCopy('sales')} sale WHERE id = ?`,
  ).get(saleId)!
