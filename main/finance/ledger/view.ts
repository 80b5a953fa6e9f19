import type { Db } from '../../database/connection'

/**
 * The ledger as it is read: one row for each entry, with the customer or supplier that it belongs to. An entry that mirrors
 * an installment of store credit has that one's amounts, status and due date, whatever its own copy says. The view belongs
 * to the connection, so that no file carries an older one.
 */
export function installLedgerView(db: Db): void {
  // All that the sums of the ledger read of an installment, for each of its entries.
  db.exec(`CREATE INDEX IF NOT EXISTS credit_installments_mirrored
    ON credit_installments (account_id, credit_sale_id, amount, paid_amount, status, due_date)`)
  db.exec(`CREATE TEMP VIEW IF NOT EXISTS finance_debt_ledger AS
    SELECT a.*,
      COALESCE(c.customer_id, a.customer_id) AS linked_customer_id,
      i.id AS credit_installment_id, c.id AS credit_sale_id, c.sale_id,
      COALESCE(i.amount, a.amount) AS ledger_amount,
      COALESCE(i.paid_amount, a.paid_amount, 0) AS ledger_paid,
      iif(c.status = 'cancelled', 'cancelled', COALESCE(i.status, a.status)) AS ledger_status,
      COALESCE(i.due_date, a.due_date) AS ledger_due,
      COALESCE(customers.name, suppliers.name, NULLIF(a.person, ''), 'Sem pessoa vinculada') AS party_name,
      CASE
        WHEN c.id IS NOT NULL AND a.category = 'Boleto bancário' THEN 'Boleto bancário'
        WHEN c.booklet_enabled = 1 THEN 'Carnê'
        WHEN c.id IS NOT NULL THEN 'Fiado'
        WHEN a.note LIKE '%import%' OR a.description LIKE '%import%' THEN 'Importação financeira'
        ELSE 'Conta financeira'
      END AS origin
    FROM accounts a
      LEFT JOIN credit_installments i ON i.account_id = a.id
      LEFT JOIN credit_sales c ON c.id = i.credit_sale_id
      LEFT JOIN customers ON customers.id = COALESCE(c.customer_id, a.customer_id)
      LEFT JOIN suppliers ON suppliers.id = a.supplier_id`)
}
