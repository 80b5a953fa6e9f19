import { looseReceivable } from '../../credit/loose-receivables'
import { owed } from '../../credit/open-balance'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'

/**
 * Writes down what each customer owes in all, as `refreshCustomerCreditBalance` does for one. Only balances that differ are
 * written: a new date on every customer would send them all to every till.
 */
export const refreshCustomerBalances = () =>
  statement(
    state.db,
    `WITH owing (customer_id, balance) AS (
       SELECT customer_id, ROUND(SUM(part), 2) FROM (
         SELECT c.customer_id, i.amount - i.paid_amount AS part
         FROM credit_installments i JOIN credit_sales c ON c.id = i.credit_sale_id
         WHERE c.status <> 'cancelled' AND ${owed('i.')}
         UNION ALL SELECT a.customer_id, a.amount - a.paid_amount FROM accounts a WHERE ${looseReceivable})
       GROUP BY 1)
     UPDATE customers SET credit_balance = stands.balance, updated_at = ?
     FROM (SELECT id, COALESCE(owing.balance, 0) AS balance FROM customers LEFT JOIN owing ON owing.customer_id = id
       WHERE COALESCE(deleted_at, '') = '' AND credit_balance <> COALESCE(owing.balance, 0)) AS stands
     WHERE stands.id = customers.id`,
  ).run(now())
