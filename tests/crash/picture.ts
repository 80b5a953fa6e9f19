/*
 * Turns the shop's database into a flat list of named figures and does sums with such lists. A
 * test takes a picture before and after one undisturbed action, keeps the change as its yardstick,
 * and later adds it to another picture to know what the database must show. The differences come
 * out as text, ready for a complaint, and empty text means that all is as expected.
 */
import type { PdvDatabase } from '../../main/database/connection'

/**
 * All that sales, tables, returns, deliveries and their cancellation change, as figures that grow or shrink by the same
 * amount each time that the same is done. A figure that is missing is 0.
 */
export type Picture = Record<string, number>

/**
 * Each name must occur only once, since a later row would replace an earlier one of the same name;
 * that is why ids, states and types are part of the names. A new figure has to grow by the same
 * amount at each repetition, so counts and sums fit, while a highest value or a date would not.
 * The last line divides by 1000.0 to keep the fraction: 5 packages with 250 in use give 4.75,
 * where whole numbers would give 5.
 */
const figures = `
  SELECT 'sales ' || status AS name, count(*) AS figure FROM sales GROUP BY status
  UNION ALL SELECT 'sales total', sum(total) FROM sales
  UNION ALL SELECT 'items', count(*) FROM sale_items
  UNION ALL SELECT 'items total', sum(total) FROM sale_items
  -- A debt from another day gets a payment of nothing at the next opening.
  UNION ALL SELECT 'payments ' || status, count(*) FROM sale_payments WHERE amount <> 0 GROUP BY status
  UNION ALL SELECT 'paid', sum(amount) FROM sale_payments
  UNION ALL SELECT 'components', count(*) FROM sale_item_recipe_usage
  UNION ALL SELECT 'movements', count(*) FROM stock_adjustments
  UNION ALL SELECT 'in lots', sum(available_quantity) FROM product_batches
  UNION ALL SELECT 'noted ' || action, count(*) FROM audit_logs
            WHERE action IN ('sale.created', 'sale.cancel', 'credit.sale_created', 'credit.cancelled_with_sale',
              'return.created', 'return.cancelled') GROUP BY action
  UNION ALL SELECT 'purchases of ' || id, purchase_count FROM customers
  UNION ALL SELECT 'owed by ' || id, credit_balance FROM customers
  UNION ALL SELECT 'debts ' || status, count(*) FROM credit_sales GROUP BY status
  UNION ALL SELECT 'installments ' || status, sum(amount) FROM credit_installments GROUP BY status
  UNION ALL SELECT type || ' ' || status, sum(amount) FROM accounts GROUP BY type, status
  UNION ALL SELECT 'received for debts', sum(amount) FROM credit_payments
  UNION ALL SELECT 'received in the ledger', sum(amount) FROM account_payments
  UNION ALL SELECT 'credit of ' || id, store_credit_balance FROM customers
  UNION ALL SELECT 'incoming invoices', sum(total) FROM purchase_invoices
  UNION ALL SELECT 'incoming goods', sum(quantity) FROM purchase_items
  UNION ALL SELECT 'products of invoices', count(*) FROM purchase_invoice_product_links
  UNION ALL SELECT 'returns ' || status, count(*) FROM product_returns GROUP BY status
  UNION ALL SELECT 'returned goods', sum(quantity) FROM product_return_items
  UNION ALL SELECT 'told of returns', count(*) FROM product_return_outbox
  UNION ALL SELECT 'vouchers', sum(balance_cents) FROM customer_credit_vouchers447
  UNION ALL SELECT 'cash ' || type, sum(amount) FROM cash_movements GROUP BY type
  UNION ALL SELECT 'on tables ' || status, sum(quantity) FROM restaurant_table_items GROUP BY status
  UNION ALL SELECT 'parts ' || status, sum(amount) FROM table_partial_payments GROUP BY status
  UNION ALL SELECT 'tables in service', count(*) FROM restaurant_tables WHERE status <> 'available'
  UNION ALL SELECT 'to give back', sum(refund_amount) FROM credit_sale_cancellations
  UNION ALL SELECT 'credits used of plan ' || id, credits_used FROM petshop_plan_contracts
  UNION ALL SELECT 'moved of plan ' || contract_id, sum(credits) FROM petshop_credit_ledger GROUP BY contract_id
  UNION ALL SELECT 'lines for pets', count(*) FROM petshop_sale_item_links
  UNION ALL SELECT 'owed invoices ' || status, count(*) FROM petshop_fiscal_pending GROUP BY status
  UNION ALL SELECT 'stock of variant ' || id, stock FROM product_variants
  -- An opened package counts by what is left in it. What a combo's parts allow is no stock of its own.
  UNION ALL SELECT 'stock of ' || id, stock - stock_in_use / 1000.0 FROM products WHERE recipe_enabled = 0`

/**
 * A sum over no rows is null and becomes 0 here. As a single statement reads all the figures, they
 * belong to one moment of the database, even while the program is writing.
 */
export const picture = (db: PdvDatabase): Picture =>
  Object.fromEntries(
    db
      .prepare<[], { name: string; figure: number | null }>(figures)
      .all()
      .map(({ name, figure }) => [name, figure ?? 0]),
  )

/**
 * Goes through the names of both pictures, so a figure that only one of them has still counts:
 * from nothing to 10 is a change of 10, and from 10 to nothing one of -10.
 */
const each = (a: Picture, b: Picture, figure: (a: number, b: number) => number): Picture =>
  Object.fromEntries(Object.keys({ ...a, ...b }).map(name => [name, figure(a[name] ?? 0, b[name] ?? 0)]))

/** What happened between two pictures. */
export const change = (before: Picture, after: Picture): Picture => each(before, after, (a, b) => b - a)

/**
 * With times 0 the start comes back unchanged, so a caller can pass 0 or 1 for an action that did
 * not or did take place: 3 sales and a change of 1 give 3 or 4.
 */
export const plus = (start: Picture, changed: Picture, times = 1): Picture =>
  each(start, changed, (a, b) => a + times * b)

/** Empty where both are the same. */
export function differences(found: Picture, expected: Picture): string {
  // Sums of fractions differ in their last digits according to the order of adding, as 0.1 + 0.2
  // is not quite 0.3, so anything up to a millionth counts as equal.
  const off = Object.entries(change(expected, found)).filter(([, by]) => Math.abs(by) > 0.000001)
  return off.map(([name]) => `${name}: ${found[name] ?? 0} instead of ${expected[name] ?? 0}`).join(', ')
}
