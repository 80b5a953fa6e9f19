/** Customers whose rows a query reads: all of them, or those of the list that is bound as `ids`. */
export type Among = 'all' | 'ids'

export const among = (whom: Among, column: string): string =>
  whom === 'all' ? `${column} IS NOT NULL` : `${column} IN (SELECT value FROM json_each(@ids))`

/**
 * The installments that customers still owe, those of booklets and those of plain store credit. Read customer by customer,
 * for which there is an index: nothing has to be sorted before it is summed up.
 */
export const liveInstallments = (whom: Among): string => `
  SELECT c.customer_id, 'credit' AS kind, i.id, i.installment_number AS number, c.installments AS count,
    i.amount, i.paid_amount, i.amount - i.paid_amount AS remaining, i.due_date, i.status = 'overdue' AS overdue,
    COALESCE(c.booklet_enabled, 0) = 1 AS booklet
  FROM credit_sales c CROSS JOIN credit_installments i ON i.credit_sale_id = c.id
  WHERE c.status <> 'cancelled' AND i.status IN ('open', 'overdue') AND ${among(whom, 'c.customer_id')}`

/**
 * The receivables that no installment stands for: each installment has one of its own, which must not count once more.
 * Binds `today`.
 */
export const looseAccounts = (whom: Among): string => `
  SELECT a.customer_id, 'account' AS kind, a.id, 0 AS number, 0 AS count,
    a.amount, a.paid_amount, MAX(0, a.amount - a.paid_amount) AS remaining, a.due_date,
    a.due_date <> '' AND a.due_date < @today AS overdue, FALSE AS booklet
  FROM accounts a
  WHERE a.type = 'receivable' AND a.status IN ('open', 'overdue') AND ${among(whom, 'a.customer_id')}
    AND NOT EXISTS (SELECT 1 FROM credit_installments WHERE account_id = a.id)`

/** Everything that customers still owe. */
export const owed = (whom: Among): string => `${liveInstallments(whom)} UNION ALL ${looseAccounts(whom)}`
