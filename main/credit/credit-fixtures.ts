/*
 * Reads one debt from several places of the books into an object that a test can compare with what
 * `owes` builds. `owes` takes the debt once, so installments, customer and ledger must agree to
 * the cent.
 */
import type { Shop } from '../../tests/shop'
import { cashSessionSummary } from '../cash/summary'
import { reader } from '../sales-history/cancel/cancel-fixtures'

/** The places that must say the same of a debt, and the drawer. */
export function debtBooks(shop: Shop, saleId: number) {
  const { value } = reader(shop)
  // `table` may be a subquery, as for the ledger.
  const openIn = (table: string) =>
    value(`SELECT COALESCE(ROUND(SUM(amount - paid_amount), 2), 0) FROM ${table} WHERE status IN ('open', 'overdue')`)
  return {
    drawer: cashSessionSummary(1)!.expected,
    debt: openIn('credit_installments'),
    customer: value('SELECT credit_balance FROM customers'),
    ledger: openIn("(SELECT * FROM accounts WHERE type = 'receivable')"),
    sale: value(`SELECT status || ' ' || payment_status FROM sales WHERE id = ${saleId}`),
  }
}

export const owes = (debt: number, drawer: number, sale: string) => ({
  drawer,
  debt,
  customer: debt,
  ledger: debt,
  sale,
})
