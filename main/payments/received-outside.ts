import type { MoneyOutside } from '../../common/selling/money-back'
import { isCreditPayment } from '../credit/credit-payments'
import { statement } from '../database/statements'
import { state } from '../frame/state'

/** The card terminal takes these back when it is asked, or has done so. */
const atTerminal = `EXISTS (SELECT 1 FROM tef_transactions t WHERE t.provider_reference = p.external_payment_id
  AND p.external_payment_id <> '' AND t.status IN ('approved', 'pending_confirmation', 'cancelled', 'reversed'))`

/**
 * What came in for a sale outside the drawer and stays where it is when the sale is taken back: nobody here can ask a
 * provider for it. Of a sale on credit it is written down among the bills, and a customer's credit comes back by itself.
 */
export const receivedOutside = (saleId: number): MoneyOutside[] =>
  statement<MoneyOutside>(
    state.db,
    `SELECT IIF(COALESCE(m.kind, p.method_code) LIKE 'pix%', 'PIX', p.method_name) AS name, ROUND(SUM(p.amount), 2) AS amount
     FROM sales s JOIN sale_payments p ON p.sale_id = s.id LEFT JOIN payment_methods m ON m.id = p.payment_method_id
     WHERE s.id = ? AND s.sale_type <> 'credit_origin' AND p.status = 'approved' AND p.method_code <> 'customer_credit'
       AND COALESCE(m.kind, p.method_code) <> 'cash' AND NOT ${isCreditPayment('p')} AND NOT ${atTerminal}
     GROUP BY 1 HAVING SUM(p.amount) > 0 ORDER BY MIN(p.id)`,
  ).all(saleId)
