/** The finance ledger, and what the shop spends and loses beside it. */

import { table } from './table'

/**
 * The CHECK lets in two types and no other, while status takes any text. customer_id, supplier_id
 * and purchase_id declare no reference, so the database doesn't check them. In the other
 * direction, credit_installments points here: where foreign keys are enforced, an account with
 * such an installment can't be deleted, while its rows in account_payments would go with it. Text
 * columns with an empty default but no NOT NULL, deleted_at among them, can hold NULL as well as
 * '', and a filter has to allow for both. The first index suits one type and status over a range
 * of due dates, already sorted by date and id.
 */
export const accounts = table(
  'accounts',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    type: "TEXT NOT NULL CHECK (type IN ('payable','receivable'))",
    description: 'TEXT NOT NULL',
    person: "TEXT DEFAULT ''",
    amount: 'REAL NOT NULL',
    due_date: 'TEXT NOT NULL',
    status: "TEXT NOT NULL DEFAULT 'open'",
    paid_at: 'TEXT',
    category: "TEXT DEFAULT ''",
    note: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
    deleted_at: "TEXT DEFAULT ''",
    finance_customized: 'INTEGER DEFAULT 0',
    supplier_id: 'INTEGER',
    customer_id: 'INTEGER',
    purchase_id: 'INTEGER',
    document_number: "TEXT DEFAULT ''",
    installment: "TEXT DEFAULT ''",
    payment_method: "TEXT DEFAULT ''",
    bank_account: "TEXT DEFAULT ''",
    paid_amount: 'REAL NOT NULL DEFAULT 0',
    recurrence: "TEXT DEFAULT ''",
    recurrence_group: "TEXT DEFAULT ''",
    attachment_path: "TEXT DEFAULT ''",
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_accounts_type_status_due ON accounts (type,status,due_date,id)',
      'CREATE INDEX IF NOT EXISTS idx_accounts_due_document ON accounts (due_date,document_number,installment,type)',
      'CREATE INDEX IF NOT EXISTS idx_accounts_customer ON accounts (customer_id,type,status)',
    ],
  },
)

/**
 * An account can have many payments, and nothing in this table stops the same one from being
 * stored twice: receipt_number is empty by default and not unique, unlike in credit_payments. A
 * repeated request has to be recognised by its request_id in finance_payment_batches before rows
 * are added here. tendered_amount is NULL where it wasn't recorded, while store_credit_generated
 * and change_amount are then 0. The index by date leads from a period to the accounts paid in it,
 * but it doesn't hold the amount, so a sum still reads each row. Payments disappear with their
 * account where foreign keys are enforced.
 */
export const accountPayments = table(
  'account_payments',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    account_id: 'INTEGER NOT NULL REFERENCES accounts(id) ON DELETE CASCADE',
    amount: 'REAL NOT NULL DEFAULT 0',
    payment_date: 'TEXT NOT NULL',
    payment_method: "TEXT DEFAULT ''",
    note: "TEXT DEFAULT ''",
    authorized_by: 'INTEGER',
    authorized_by_name: "TEXT DEFAULT ''",
    tendered_amount: 'REAL',
    store_credit_generated: 'REAL NOT NULL DEFAULT 0',
    change_amount: 'REAL NOT NULL DEFAULT 0',
    receipt_number: "TEXT DEFAULT ''",
    created_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_account_payments_account ON account_payments (account_id,id DESC)',
      'CREATE INDEX IF NOT EXISTS idx_account_payments_date ON account_payments (payment_date,account_id)',
    ],
  },
)

/** The same for payments of the finance ledger. */
export const financePaymentBatches = table('finance_payment_batches', {
  request_id: 'TEXT PRIMARY KEY',
  fingerprint: 'TEXT NOT NULL',
  result_json: 'TEXT NOT NULL',
  created_at: 'TEXT NOT NULL',
})

/** What the shop spends beside the ledger, and what it loses: one row for each month or part of a repeated cost. */
export const costEntries = table(
  'cost_entries',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    kind: "TEXT NOT NULL CHECK (kind IN ('expense','waste'))",
    title: 'TEXT NOT NULL',
    category: "TEXT NOT NULL DEFAULT ''",
    amount: 'REAL NOT NULL DEFAULT 0',
    entry_date: 'TEXT NOT NULL',
    payment_method: "TEXT NOT NULL DEFAULT 'cash'",
    fixed_variable: "TEXT NOT NULL DEFAULT 'variable'",
    recurrence: "TEXT NOT NULL DEFAULT 'one_time'",
    recurrence_group: "TEXT NOT NULL DEFAULT ''",
    installment_number: 'INTEGER NOT NULL DEFAULT 1',
    installment_count: 'INTEGER NOT NULL DEFAULT 1',
    reason: "TEXT NOT NULL DEFAULT ''",
    include_in_profit: 'INTEGER NOT NULL DEFAULT 1',
    include_in_report: 'INTEGER NOT NULL DEFAULT 1',
    notes: "TEXT NOT NULL DEFAULT ''",
    active: 'INTEGER NOT NULL DEFAULT 1',
    created_at: 'TEXT NOT NULL',
    updated_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_cost_entries_kind_date ON cost_entries (kind,entry_date,active)',
      'CREATE INDEX IF NOT EXISTS idx_cost_entries_group ON cost_entries (recurrence_group,installment_number)',
    ],
  },
)

/** The goods of a waste. A product may be gone for good before it. */
export const costEntryItems = table(
  'cost_entry_items',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    cost_entry_id: 'INTEGER NOT NULL REFERENCES cost_entries(id) ON DELETE CASCADE',
    product_id: 'INTEGER NOT NULL',
    product_name: "TEXT NOT NULL DEFAULT ''",
    variant_id: 'INTEGER',
    variant_name: "TEXT NOT NULL DEFAULT ''",
    quantity: 'REAL NOT NULL DEFAULT 0',
    unit: "TEXT NOT NULL DEFAULT 'UN'",
    unit_cost: 'REAL NOT NULL DEFAULT 0',
    stock_before: 'REAL NOT NULL DEFAULT 0',
    stock_after: 'REAL NOT NULL DEFAULT 0',
    stock_adjustment_id: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    reversed_at: 'TEXT',
    stock_reversed_after: 'REAL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_cost_entry_items_entry ON cost_entry_items (cost_entry_id,id)',
      'CREATE INDEX IF NOT EXISTS idx_cost_entry_items_product ON cost_entry_items (product_id,id)',
    ],
  },
)
