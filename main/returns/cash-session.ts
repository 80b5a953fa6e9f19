import { roundCurrency } from '../../common/money'
import type { ReturnAdjustments } from '../../common/selling/cash'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/** What product returns took out of a cash session, and what came back of it. */
export function returnsOfCashSession(sessionId: number): ReturnAdjustments {
  const sums = statement<{ type: string; payment_method: string; total: number }>(
    state.db,
    `SELECT type, payment_method, SUM(amount) AS total FROM cash_movements
     WHERE cash_session_id = ? AND purpose_code IN ('customer_refund', 'customer_refund_reversal')
     GROUP BY type, payment_method`,
  ).all(sessionId)
  const sum = (type: string, method: string) =>
    roundCurrency(sums.find(row => row.type === type && row.payment_method === method)?.total ?? 0)
  return {
    cash: sum('withdrawal', 'cash'),
    pix: sum('withdrawal', 'pix'),
    cashRecovered: sum('supply', 'cash'),
    pixRecovered: sum('supply', 'pix'),
    credit: unspentCreditOf(sessionId),
  }
}

/** The vouchers that the session's returns issued, as long as nobody has spent them. */
const unspentCreditOf = (sessionId: number): number =>
  statement<{ cents: number }>(
    state.db,
    `SELECT COALESCE(SUM(v.issued_cents), 0) AS cents FROM cash_sessions c
       CROSS JOIN product_returns r ON r.created_at BETWEEN c.opened_at AND COALESCE(c.closed_at, '9999')
         AND r.status = 'active' AND r.cash_session_id = c.id
       JOIN customer_credit_vouchers447 v ON v.return_id = r.id AND v.status = 'active'
     WHERE c.id = ?`,
  ).get(sessionId)!.cents / 100
