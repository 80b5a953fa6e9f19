import { currency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/**
 * Before customers are deleted for good: what their returns came to stays, without a name. Only credit that somebody could
 * still spend keeps them. Part of the caller's transaction; the ids are a list as JSON.
 */
export function forgetCustomersOfReturns(customerIds: string): void {
  const { db } = state
  const among = 'customer_id IN (SELECT value FROM json_each(?))'
  const open = statement<{ name: string; cents: number }>(
    db,
    `SELECT c.name, sum(v.balance_cents) AS cents FROM customer_credit_vouchers447 v JOIN customers c ON c.id = customer_id
     WHERE ${among} AND v.status = 'active' AND v.balance_cents > 0 GROUP BY c.id LIMIT 1`,
  ).get(customerIds)
  if (open)
    throw new Error(
      `${open.name} ainda tem ${currency(open.cents / 100)} de crédito de devolução para usar. Use o crédito ou cancele a devolução antes da exclusão definitiva.`,
    )
  for (const table of ['customer_credit_authorizations447', 'customer_balance_authorizations530'])
    statement(db, `DELETE FROM ${table} WHERE ${among}`).run(customerIds)
  for (const table of ['sale_return_financials447', 'customer_credit_vouchers447'])
    statement(db, `UPDATE ${table} SET customer_id = 0 WHERE ${among}`).run(customerIds)
}
