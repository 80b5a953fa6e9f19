/** What customers bought on store credit, and what they paid of it. */

import { table } from './table'

/**
 * A sale has one debt at most, because sale_id is UNIQUE, and an imported debt needs a row in
 * sales as well, because sale_id is required. That uniqueness comes with the creation of the whole
 * table: if sale_id had to join an older table, addableDefinition would turn 'INTEGER NOT NULL
 * UNIQUE REFERENCES sales(id)' into 'INTEGER REFERENCES sales(id)'. The index on import_key and
 * source is a plain one, so it makes a lookup fast but accepts the same key twice; whoever imports
 * has to look first. Neither status nor source has a CHECK, so a misspelt value is stored without
 * an error.
 */
export const creditSales = table(
  'credit_sales',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    sale_id: 'INTEGER NOT NULL UNIQUE REFERENCES sales(id)',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
    principal: 'REAL NOT NULL DEFAULT 0',
    interest_percent: 'REAL NOT NULL DEFAULT 0',
    interest_amount: 'REAL NOT NULL DEFAULT 0',
    total_due: 'REAL NOT NULL DEFAULT 0',
    installments: 'INTEGER NOT NULL DEFAULT 1',
    first_due_date: 'TEXT NOT NULL',
    whatsapp: "TEXT DEFAULT ''",
    note: "TEXT DEFAULT ''",
    status: "TEXT NOT NULL DEFAULT 'open'",
    authorized_by: 'INTEGER',
    authorized_by_name: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    interest_mode: "TEXT DEFAULT 'total'",
    source: "TEXT NOT NULL DEFAULT 'sale'",
    external_reference: "TEXT DEFAULT ''",
    import_key: "TEXT DEFAULT ''",
    last_imported_balance: 'REAL NOT NULL DEFAULT 0',
    last_imported_terms: "TEXT DEFAULT ''",
    agreement_note: "TEXT DEFAULT ''",
    agreement_next_due_date: "TEXT DEFAULT ''",
    agreement_installment_amount: 'REAL NOT NULL DEFAULT 0',
    agreement_total_installments: 'INTEGER NOT NULL DEFAULT 0',
    agreement_paid_installments: 'INTEGER NOT NULL DEFAULT 0',
    reminder_enabled: 'INTEGER NOT NULL DEFAULT 1',
    booklet_enabled: 'INTEGER NOT NULL DEFAULT 0',
    booklet_code: "TEXT DEFAULT ''",
    booklet_provider: "TEXT DEFAULT 'manual'",
    booklet_charge_type: "TEXT DEFAULT 'pix'",
    booklet_status: "TEXT DEFAULT ''",
    booklet_interval_days: 'INTEGER NOT NULL DEFAULT 30',
    booklet_created_at: 'TEXT',
    booklet_pdf_path: "TEXT DEFAULT ''",
    booklet_settings_json: "TEXT DEFAULT '{}'",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_credit_sales_customer ON credit_sales (customer_id,status)',
      'CREATE INDEX IF NOT EXISTS idx_credit_sales_sale_r425 ON credit_sales (sale_id,status,id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_credit_sales_import_key ON credit_sales (import_key,source)',
      'CREATE INDEX IF NOT EXISTS idx_credit_sales_updated ON credit_sales (updated_at)',
    ],
  },
)

/**
 * Where foreign keys are enforced, deleting the credit sale takes its installments along, but a
 * single installment that has a row in credit_payments can't be deleted, since that reference has
 * no cascade. In the same way account_id, which may be NULL, keeps its ledger account from being
 * deleted. Nothing makes installment_number unique within a sale, so the writer has to number
 * them. Amounts are REAL in whole currency, except booklet_charge_amount_cents: 49.90 in amount is
 * 4990 there. The first index serves one status and a range of due dates, and since dates are
 * text, the range is right only if they sort as text, year first.
 */
export const creditInstallments = table(
  'credit_installments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    credit_sale_id: 'INTEGER NOT NULL REFERENCES credit_sales(id) ON DELETE CASCADE',
    installment_number: 'INTEGER NOT NULL',
    due_date: 'TEXT NOT NULL',
    principal_amount: 'REAL NOT NULL DEFAULT 0',
    interest_amount: 'REAL NOT NULL DEFAULT 0',
    amount: 'REAL NOT NULL DEFAULT 0',
    paid_amount: 'REAL NOT NULL DEFAULT 0',
    status: "TEXT NOT NULL DEFAULT 'open'",
    paid_at: 'TEXT',
    account_id: 'INTEGER REFERENCES accounts(id)',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    discount_amount: 'REAL NOT NULL DEFAULT 0',
    late_interest_amount: 'REAL NOT NULL DEFAULT 0',
    late_interest_units_applied: 'INTEGER NOT NULL DEFAULT 0',
    late_interest_rate: 'REAL NOT NULL DEFAULT 0',
    late_interest_mode: "TEXT DEFAULT ''",
    late_interest_started_on: "TEXT DEFAULT ''",
    late_interest_last_applied_at: "TEXT DEFAULT ''",
    booklet_charge_amount_cents: 'INTEGER NOT NULL DEFAULT 0',
    booklet_payment_provider: "TEXT DEFAULT ''",
    booklet_payment_kind: "TEXT DEFAULT 'pix'",
    booklet_payment_id: "TEXT DEFAULT ''",
    booklet_external_reference: "TEXT DEFAULT ''",
    booklet_pix_payload: "TEXT DEFAULT ''",
    booklet_pix_qr_data_url: "TEXT DEFAULT ''",
    booklet_boleto_line: "TEXT DEFAULT ''",
    booklet_boleto_barcode: "TEXT DEFAULT ''",
    booklet_payment_status: "TEXT DEFAULT ''",
    booklet_payment_url: "TEXT DEFAULT ''",
    booklet_generated_at: 'TEXT',
    booklet_expires_at: "TEXT DEFAULT ''",
    booklet_paid_at: 'TEXT',
    booklet_cancel_reason: "TEXT DEFAULT ''",
    booklet_admin_note: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_credit_installments_due ON credit_installments (status,due_date)',
      'CREATE INDEX IF NOT EXISTS idx_credit_installments_booklet_payment ON credit_installments (booklet_payment_provider,booklet_payment_status,booklet_payment_id)',
    ],
  },
)

/**
 * Each row pays one installment and needs its own receipt_number. Money that covers two
 * installments, say 60 and 40 out of 100, therefore takes two rows with two numbers, and
 * payment_group, which isn't unique, can hold the same value in both. A payment that was taken
 * back is not marked here: a sum has to leave out the ids found in credit_status_reversals. The
 * index on payment_date and amount also carries the row's id, so it has what such a sum needs.
 * Columns without a default, such as tendered_amount and customer_balance_after, are NULL where
 * nothing was recorded, which is not the same as 0.
 */
export const creditPayments = table(
  'credit_payments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    credit_sale_id: 'INTEGER NOT NULL REFERENCES credit_sales(id) ON DELETE CASCADE',
    installment_id: 'INTEGER NOT NULL REFERENCES credit_installments(id)',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
    receipt_number: 'TEXT NOT NULL UNIQUE',
    amount: 'REAL NOT NULL DEFAULT 0',
    payment_date: 'TEXT NOT NULL',
    payment_method: "TEXT DEFAULT ''",
    note: "TEXT DEFAULT ''",
    balance_before: 'REAL NOT NULL DEFAULT 0',
    balance_after: 'REAL NOT NULL DEFAULT 0',
    balance_total_after: 'REAL',
    payment_group: "TEXT DEFAULT ''",
    customer_balance_before: 'REAL',
    customer_balance_after: 'REAL',
    allocation_json: "TEXT DEFAULT '[]'",
    carried_principal: 'REAL NOT NULL DEFAULT 0',
    carry_interest_percent: 'REAL NOT NULL DEFAULT 0',
    carry_interest_amount: 'REAL NOT NULL DEFAULT 0',
    carry_total: 'REAL NOT NULL DEFAULT 0',
    rescheduled_installments: 'INTEGER NOT NULL DEFAULT 0',
    distribution_json: "TEXT DEFAULT '[]'",
    authorized_by: 'INTEGER',
    authorized_by_name: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    tendered_amount: 'REAL',
    store_credit_generated: 'REAL NOT NULL DEFAULT 0',
    change_amount: 'REAL NOT NULL DEFAULT 0',
    charge_id: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_credit_payments_installment ON credit_payments (installment_id,id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_credit_payments_customer ON credit_payments (customer_id,payment_date DESC,id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_credit_payments_group ON credit_payments (payment_group,id)',
      'CREATE INDEX IF NOT EXISTS idx_credit_payments_sale ON credit_payments (credit_sale_id,id)',
      'CREATE INDEX IF NOT EXISTS idx_credit_payments_date ON credit_payments (payment_date,amount)',
    ],
  },
)

/** Payments of installments that somebody took back. They no longer count, and are not taken back again. */
export const creditStatusReversals = table('credit_status_reversals', {
  payment_id: 'INTEGER PRIMARY KEY',
  created_at: 'TEXT NOT NULL',
  reason: 'TEXT NOT NULL',
})

/** Debts that were cancelled with their sale, each with what is to be given back for it. */
export const creditSaleCancellations = table('credit_sale_cancellations', {
  credit_sale_id: 'INTEGER PRIMARY KEY',
  sale_id: 'INTEGER',
  refund_account_id: 'INTEGER',
  refund_amount: 'REAL NOT NULL DEFAULT 0',
  reason: 'TEXT NOT NULL',
  authorized_by: 'INTEGER',
  created_at: 'TEXT NOT NULL',
})

/** What was answered to each receipt of a customer's whole debt: a repeated request gets it again and pays nothing twice. */
export const customerDebtReceipts = table('customer_debt_receipts458', {
  request_id: 'TEXT PRIMARY KEY',
  fingerprint: 'TEXT NOT NULL',
  result_json: 'TEXT NOT NULL',
  created_at: 'TEXT NOT NULL',
})

/**
 * Each row keeps the balance it left behind: a credit of 15 on a balance of 20 is stored with a
 * balance_after of 35. The index lists a customer's newest movement first, so the latest balance
 * is one short read. It goes by id and not by created_at, and AUTOINCREMENT makes ids grow in the
 * order of writing, so a row entered later with an earlier time still counts as the newest.
 * credit_payment_id may be NULL for a movement without a payment. Where it is set and foreign keys
 * are enforced, that payment can't be deleted, nor can its credit sale.
 */
export const customerStoreCreditMovements = table(
  'customer_store_credit_movements',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    customer_id: 'INTEGER NOT NULL REFERENCES customers(id)',
    credit_payment_id: 'INTEGER REFERENCES credit_payments(id)',
    movement_type: "TEXT NOT NULL DEFAULT 'credit'",
    amount: 'REAL NOT NULL DEFAULT 0',
    balance_after: 'REAL NOT NULL DEFAULT 0',
    note: "TEXT DEFAULT ''",
    authorized_by: 'INTEGER',
    created_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_customer_store_credit_movements_customer ON customer_store_credit_movements (customer_id,id DESC)',
    ],
  },
)
