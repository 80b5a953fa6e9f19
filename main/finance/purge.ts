/*
 * Counts, in one query that only reads, what deleting a set of customers would take along. The ids
 * are bound as one JSON text; from them the query goes to the customers' credit sales and on to
 * the installments of those.
 */
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type FinancePurgeImpact = {
  customers: number
  accounts: number
  installments: number
  booklets: number
  /** Bank slips and Pix charges that the provider would still collect. */
  activeCharges: number
  paidSalesPreserved: true
}

/** What would go with these customers for good. Writes nothing. */
export function financePurgeImpact({ customerIds }: { customerIds: readonly number[] }): FinancePurgeImpact {
  // An account that matches by customer and by installment counts once. A charge with an id but no
  // status counts as active. An empty list still yields one row, of zeros, hence the non-null
  // assertion.
  const counts = statement<Omit<FinancePurgeImpact, 'paidSalesPreserved'>>(
    state.db,
    `WITH wanted AS (SELECT value AS id FROM json_each(?)),
       booklet AS (SELECT id FROM credit_sales WHERE customer_id IN wanted),
       installment AS (SELECT * FROM credit_installments WHERE credit_sale_id IN booklet)
     SELECT (SELECT count(*) FROM customers WHERE id IN wanted) AS customers,
       (SELECT count(*) FROM accounts
        WHERE customer_id IN wanted OR id IN (SELECT account_id FROM installment)) AS accounts,
       (SELECT count(*) FROM installment) AS installments,
       (SELECT count(*) FROM booklet) AS booklets,
       (SELECT count(*) FROM installment
        WHERE COALESCE(booklet_payment_id, '') <> '' AND lower(COALESCE(booklet_payment_status, '')) NOT IN
          ('cancelled', 'canceled', 'paid', 'approved', 'accredited', 'refunded', 'rejected')) AS activeCharges`,
  ).get(JSON.stringify(customerIds))!
  return { ...counts, paidSalesPreserved: true }
}
