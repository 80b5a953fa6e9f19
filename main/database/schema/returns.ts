/**
 * The money side of returns and what customers may spend of it, in whole cents. Customers are named without a reference:
 * who is deleted leaves the amounts behind, with customer 0.
 */

import { table } from './table'

/**
 * One row for each return, under the return's own id. The id must be passed: SQLite would fill in
 * a missing one with a free number that belongs to no return. An amount of 0 is allowed, a
 * negative one fails.
 */
export const saleReturnFinancials = table(
  'sale_return_financials447',
  {
    return_id: 'INTEGER PRIMARY KEY',
    sale_id: 'INTEGER NOT NULL',
    customer_id: 'INTEGER NOT NULL',
    amount_cents: 'INTEGER NOT NULL CHECK (amount_cents >= 0)',
    debt_cents: 'INTEGER NOT NULL DEFAULT 0',
    disposition: 'TEXT NOT NULL',
    debt_json: "TEXT NOT NULL DEFAULT '[]'",
    created_at: 'TEXT NOT NULL',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS idx_return_finance447_sale ON sale_return_financials447 (sale_id)'] },
)

/**
 * A sold line can come back in several returns, but once in each. Of a line of 3, return 10 may
 * take 1 and return 11 may take 2, in two rows. The index by item finds both, which the unique
 * pair cannot do as it starts with the return.
 */
export const saleReturnLines = table(
  'sale_return_lines447',
  {
    return_id: 'INTEGER NOT NULL',
    sale_item_id: 'INTEGER NOT NULL',
    quantity: 'REAL NOT NULL',
    amount_cents: 'INTEGER NOT NULL',
    financial_only: 'INTEGER NOT NULL DEFAULT 0',
  },
  {
    unique: ['return_id', 'sale_item_id'],
    indexes: ['CREATE INDEX IF NOT EXISTS idx_return_lines447_item ON sale_return_lines447 (sale_item_id)'],
  },
)

/**
 * A return is refunded at most once, and a cash movement can belong to one refund only. A reversal
 * is noted on the same row, so the return cannot get a second row afterwards. The many rows
 * without a reversal do not collide, because NULLs do not count as equal in a UNIQUE column.
 */
export const saleReturnRefunds = table(
  'sale_return_refunds457',
  {
    return_id: 'INTEGER PRIMARY KEY',
    method: "TEXT NOT NULL CHECK (method IN ('cash','pix'))",
    amount_cents: 'INTEGER NOT NULL CHECK (amount_cents > 0)',
    cash_session_id: 'INTEGER NOT NULL',
    movement_id: 'INTEGER NOT NULL UNIQUE',
    approved_by: 'INTEGER NOT NULL',
    approved_by_name: 'TEXT NOT NULL',
    reference: "TEXT NOT NULL DEFAULT ''",
    created_at: 'TEXT NOT NULL',
    reversal_movement_id: 'INTEGER UNIQUE',
    reversed_at: 'TEXT',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS idx_return_refund457_session ON sale_return_refunds457 (cash_session_id)'] },
)

/**
 * The CHECK holds the balance at both ends. Of 5000 issued cents, spending 6000 would leave -1000
 * and fails, and giving back more than was spent would pass 5000 and fails too. A return issues at
 * most one voucher.
 */
export const creditVouchers = table(
  'customer_credit_vouchers447',
  {
    id: 'INTEGER PRIMARY KEY',
    code: 'TEXT NOT NULL UNIQUE',
    return_id: 'INTEGER NOT NULL UNIQUE',
    customer_id: 'INTEGER NOT NULL',
    issued_cents: 'INTEGER NOT NULL CHECK (issued_cents > 0)',
    balance_cents: 'INTEGER NOT NULL CHECK (balance_cents BETWEEN 0 AND issued_cents)',
    origin_device: 'TEXT NOT NULL',
    origin_register: 'TEXT NOT NULL',
    status: "TEXT NOT NULL DEFAULT 'active'",
    created_at: 'TEXT NOT NULL',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_credit_vouchers447_customer ON customer_credit_vouchers447 (customer_id,status)',
    ],
  },
)

/**
 * The key is a hash of the token, and a redemption stores the same hash. used_sale_id is empty
 * until a sale is entered, and approved_by may stay empty. expires_at is a number, unlike the text
 * times elsewhere here.
 */
export const creditAuthorizations = table('customer_credit_authorizations447', {
  token_hash: 'TEXT PRIMARY KEY',
  voucher_id: 'INTEGER NOT NULL',
  customer_id: 'INTEGER NOT NULL',
  operator_id: 'INTEGER NOT NULL',
  approved_by: 'INTEGER',
  amount_cents: 'INTEGER NOT NULL',
  expires_at: 'INTEGER NOT NULL',
  used_sale_id: 'INTEGER',
  auth_mode: 'TEXT NOT NULL',
})

/**
 * The unique token_hash lets an authorization be redeemed once. It also counts for reversed rows,
 * which stay with reversed_at filled, so spending again after a reversal needs a new
 * authorization. Sums of what was spent must tell the two apart.
 */
export const creditRedemptions = table(
  'customer_credit_redemptions447',
  {
    id: 'INTEGER PRIMARY KEY',
    voucher_id: 'INTEGER NOT NULL',
    sale_id: 'INTEGER NOT NULL',
    amount_cents: 'INTEGER NOT NULL CHECK (amount_cents > 0)',
    token_hash: 'TEXT NOT NULL UNIQUE',
    operator_id: 'INTEGER NOT NULL',
    approved_by: 'INTEGER',
    created_at: 'TEXT NOT NULL',
    reversed_at: 'TEXT',
  },
  {
    indexes: ['CREATE INDEX IF NOT EXISTS idx_credit_redemptions447_sale ON customer_credit_redemptions447 (sale_id)'],
  },
)

/**
 * Here an approver is required, unlike for vouchers. The index fits a search for one customer's
 * rows with no sale yet and an expiry after a given moment: customer and empty sale are matched
 * exactly, the expiry as a range.
 */
export const balanceAuthorizations = table(
  'customer_balance_authorizations530',
  {
    token_hash: 'TEXT PRIMARY KEY',
    customer_id: 'INTEGER NOT NULL',
    operator_id: 'INTEGER NOT NULL',
    approved_by: 'INTEGER NOT NULL',
    amount_cents: 'INTEGER NOT NULL CHECK (amount_cents > 0)',
    expires_at: 'INTEGER NOT NULL',
    used_sale_id: 'INTEGER',
    restored_at: 'TEXT',
  },
  {
    indexes: [
      'CREATE INDEX IF NOT EXISTS idx_customer_balance530_reservations ON customer_balance_authorizations530 (customer_id,used_sale_id,expires_at)',
    ],
  },
)

/**
 * The unique request_id makes a second insert of the same request fail, so a repeat cannot be
 * recorded as another exchange. The receipt is required, so the row can be written only once
 * return, sale and receipt are known.
 */
export const fashionExchanges = table(
  'fashion_exchanges',
  {
    id: 'INTEGER PRIMARY KEY',
    request_id: 'TEXT NOT NULL UNIQUE',
    payload_hash: 'TEXT NOT NULL',
    return_id: 'INTEGER NOT NULL',
    sale_id: 'INTEGER NOT NULL',
    receipt_json: 'TEXT NOT NULL',
    created_at: 'TEXT NOT NULL',
  },
  { indexes: ['CREATE INDEX IF NOT EXISTS idx_fashion_exchanges_sale ON fashion_exchanges (sale_id)'] },
)

/** What other computers told of products, customers or containers that have not arrived here yet, the longest untried first. */
export const returnsWaiting = table(
  'returns_waiting',
  {
    id: 'INTEGER PRIMARY KEY AUTOINCREMENT',
    type: "TEXT NOT NULL CHECK (type IN ('obligation','return'))",
    sync_uuid: 'TEXT NOT NULL',
    row_json: 'TEXT NOT NULL',
  },
  {
    unique: ['type', 'sync_uuid'],
    indexes: ['CREATE INDEX IF NOT EXISTS idx_returns_waiting_order ON returns_waiting (type,id)'],
  },
)
