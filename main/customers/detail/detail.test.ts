/*
 * Opens the detail of one customer over a small set of sales, debts and payments whose sums can be
 * worked out by hand. The tests cover the agreement of the figures, what a cashier may not see, a
 * table that fails, and containers not yet given back. They share the rows of beforeEach, so a
 * changed amount there moves the expected totals in several of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { julianaPin, openShop, ritaPin, type Shop } from '../../../tests/shop'

let shop: Shop

/* Ana (1) took two sales on credit. The second stands in her husband's name (2); one payment went to both. */
beforeEach(async () => {
  // The fixed day decides what is overdue: the dues of March 2 and 5 are past, those of April 5
  // are not.
  shop = await openShop({ login: julianaPin, at: '2026-03-10T12:00:00.000Z' })
  // Account 1 belongs to installment 1 and must not count twice; account 2 has no installment and
  // counts by itself. The two payments share the group 'g', and sale 3 is the receipt posted for
  // R1. Ana is marked as deleted, yet her detail can still be read.
  shop.db.exec(`
    INSERT INTO customers (id, name, active, deleted_at, created_at, updated_at)
      VALUES (1, 'Ana', 0, '2026-03-01', '', ''), (2, 'Beto', 1, NULL, '', '');
    INSERT INTO sales (id, number, customer_id, subtotal, total, product_cost_total, net_profit, payment_method, status, sale_type, external_payment_id, created_at) VALUES
      (1, 'V1', 1, 40, 40, 25, 15, 'credit', 'credit_receivable', 'credit_origin', '', '2026-02-01T12:00:00.000Z'),
      (2, '', 2, 30, 30, 20, 10, 'credit', 'credit_receivable', 'credit_origin', '', '2026-02-05T12:00:00.000Z'),
      (3, 'REC', 1, 25, 25, 0, 0, 'cash', 'completed', 'credit_receipt', 'R1', '2026-03-01T12:00:00.000Z');
    INSERT INTO sale_items (sale_id, description, quantity, unit_price, cost, total) VALUES (1, 'Arroz', 2, 20, 12.5, 40);
    INSERT INTO sale_payments (sale_id, method_code, method_name, amount, received_amount, net_amount, status, created_at)
      VALUES (1, 'credit', 'Fiado', 40, 0, 0, 'pending', ''), (1, 'cash', 'Dinheiro', 40, 40, 40, 'cancelled', '');
    INSERT INTO accounts (id, type, description, amount, paid_amount, due_date, customer_id, created_at, updated_at) VALUES
      (1, 'receivable', 'Parcela', 20, 15, '2026-03-05', 1, '', ''), (2, 'receivable', 'Antiga', 50, 20, '2026-03-02', 1, '', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, booklet_enabled, booklet_code, first_due_date, created_at, updated_at)
      VALUES (1, 1, 1, 0, '', '2026-03-05', '', ''), (2, 2, 1, 1, 'CAR-2', '2026-04-05', '', '');
    INSERT INTO credit_installments (id, credit_sale_id, installment_number, due_date, amount, paid_amount, account_id, created_at, updated_at)
      VALUES (1, 1, 1, '2026-03-05', 20, 15, 1, '', ''), (2, 1, 2, '2026-04-05', 20, 0, NULL, '', ''), (3, 2, 1, '2026-04-05', 30, 10, NULL, '', '');
    INSERT INTO credit_payments (id, credit_sale_id, installment_id, customer_id, receipt_number, amount, payment_date, payment_group, created_at)
      VALUES (1, 1, 1, 1, 'R1', 15, '2026-03-01', 'g', ''), (2, 2, 3, 1, 'R2', 10, '2026-03-01', 'g', '')`)
})
afterEach(() => shop.close())

test('purchases, debts and receipts of a customer agree with each other', async () => {
  const detail = await shop.invoke('customer:detail', { id: '1' })
  // Open is 5 + 20 from the first debt, 20 from the second and 30 from the loose account. Overdue
  // is 5 + 30, and the earliest due date comes from the loose account.
  expect(detail.customer).toMatchObject({
    name: 'Ana',
    debt_open: 75,
    debt_overdue: 35,
    debt_next_due: '2026-03-02',
    booklet_open_count: 1,
    fiado_open_count: 1,
  })
  // Paid is the receipt of 15 + 10 and the 20 paid on the loose account.
  expect(detail.debtTotals).toEqual({ open: 75, overdue: 35, paid: 45, nextDue: '2026-03-02' })
  // Spent is 40 + 30: the sale in Beto's name counts because Ana owes it, and the receipt of 25 is
  // no purchase.
  expect(detail.totals).toEqual({ purchases: 2, spent: 70, lastPurchase: '2026-02-05T12:00:00.000Z' })
  // Newest first. Sale 1 shows one payment, as the cancelled one is left out.
  expect(detail.sales.map(({ id, item_count, payment_count }) => [id, item_count, payment_count])).toEqual([
    [2, 0, 0],
    [1, 1, 1],
  ])
  // Both debts are open, so the higher id comes first.
  const [booklet, fiado] = detail.debts
  expect(booklet).toMatchObject({ sale_number: 'CAR-2', balance: 20, paid_total: 10, next_due: '2026-04-05' })
  expect(fiado).toMatchObject({ sale_number: 'V1', balance: 25, overdue_balance: 5, items: [{ total: 40 }] })
  // The first installment was stored without a status and comes back as overdue, its due date
  // being past.
  expect(fiado!.installments_detail.map(({ status, balance }) => [status, balance])).toEqual([
    ['overdue', 5],
    ['open', 20],
  ])
  // The grouped receipt takes its number from the payment with the lowest id, and through that
  // number finds sale 3.
  expect(detail.creditPayments).toMatchObject([
    { receipt_number: 'R1', group_amount: 25, group_installment_count: 2, posted_sale_id: 3 },
  ])
  expect(detail.receivables).toHaveLength(2)
  // A cashier may not see what the shop consumed itself, which is no damage.
  expect(detail).toMatchObject({ consumptions: [], partial: false, dataWarnings: [] })
  await expect(shop.invoke('customer:detail', { id: 9 })).rejects.toThrow('Cliente não encontrado.')
})

test('what the shop earned is told to management only', async () => {
  // Searches the whole answer as text, so a field of this kind is found at any depth.
  expect(JSON.stringify(await shop.invoke('customer:detail', { id: 1 }))).not.toMatch(/profit|cost|net_revenue/i)
  await shop.login(ritaPin)
  const { totals, sales, debts } = await shop.invoke('customer:detail', { id: 1 })
  // Both purchases together: costs of 25 + 20 and profits of 15 + 10.
  expect(totals).toMatchObject({ productCost: 45, profit: 25 })
  // The line earned 40 less 2 times 12.50, which is 15.
  expect(sales[1]).toMatchObject({ net_profit: 15, items: [{ cost: 12.5, profit: 15 }] })
  expect(debts[1]!.items).toMatchObject([{ profit: 15 }])
})

test('a table that cannot be read hides nothing else', async () => {
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Makes the query for the sold products fail while the other tables stay readable.
  shop.db.exec('ALTER TABLE sale_items RENAME COLUMN unit_price TO lost')
  const detail = await shop.invoke('customer:detail', { id: 1 })
  // The debts don't depend on the products, so their total is still 75.
  expect(detail).toMatchObject({ partial: true, debtTotals: { open: 75 }, sales: [{ items: [] }, { items: [] }] })
  expect(detail.dataWarnings).toEqual([expect.stringMatching(/^produtos das compras: no such column/)])
  // One damaged table is reported once, not once for every purchase or debt.
  expect(told).toHaveBeenCalledOnce()
  told.mockRestore()
})

test('containers that are still out stand first', async () => {
  // The second product counts as deleted because its deleted_at is filled; an empty text there
  // means that it still exists.
  shop.db.exec(`
    INSERT INTO products (id, name, deleted_at, created_at, updated_at) VALUES (1, 'Galão', '', '', ''), (2, 'Botijão', 'x', '', '');
    INSERT INTO customer_returnables (id, local_uuid, sync_uuid, customer_id, source_product_id, return_product_id,
        quantity_expected, quantity_returned, status, due_date, sale_id, created_at, updated_at)
      VALUES (1, 'a', 'a', 1, 1, 1, 1, 1, 'returned', '', 1, '', ''), (2, 'b', 'b', 1, 1, 2, 2, 0, 'pending', '', 1, '', ''),
        (3, 'c', 'c', 1, 1, 1, 3, 1, 'partial', '2026-03-09', 1, '', '')`)
  const { returnables, returnableTotals } = await shop.invoke('customer:detail', { id: 1 })
  // Still out are 2 of the second row and 3 - 1 of the third, 4 together.
  expect(returnableTotals).toEqual({ pending: 2, pendingQuantity: 4, returned: 1 })
  // The one with a due date comes before the one without, and the returned one last. March 9 is a
  // day before the fixed date, hence overdue.
  expect(returnables).toMatchObject([
    { id: 3, sale_number: 'V1', quantity_remaining: 2, overdue: 1, product_unavailable: 0 },
    { id: 2, overdue: 0, product_unavailable: 1 },
    { id: 1 },
  ])
})
