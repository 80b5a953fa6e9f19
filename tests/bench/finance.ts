/*
 * Brings the large shop down to about 10,000 installments, adds 10,000 bills, and then times the
 * list of entries, the payments and the dashboard. Each of the two changes is SQL in a transaction
 * of its own. The ledger part makes real payments and uses each open entry for one of them only:
 * the first 22 singly, the next 500 in batches of fifty.
 */
import type { Db } from '../../main/database/connection'
import { ownerPin } from '../example-shop/record'
import type { Line } from '../program/line'
import { heading, median, note, time } from './figures'
import { lastWholeMonth } from './net-sales'

/** Two years of bills, three in four of 200 suppliers and paid but for the latest; the others are what customers owe. */
function giveBills(db: Db): void {
  const times = 'created_at, updated_at'
  // Due dates run from 670 days ago to 59 days ahead, and a bill is paid where n % 730 is below
  // 640. So n = 100 was due 570 days ago and is paid, while n = 700 is due in 30 days and open.
  const due = "date('now', (n % 730 - 670) || ' days')"
  // Where n % 4 is 0 the bill is a customer's; otherwise it belongs to one of 200 suppliers,
  // counted down from the highest id.
  db.exec(`BEGIN IMMEDIATE;
    INSERT INTO suppliers (name, ${times}) SELECT 'Fornecedor ' || id, created_at, created_at FROM customers LIMIT 200;
    WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 10000)
    INSERT INTO accounts (type, description, supplier_id, customer_id, amount, paid_amount, status, paid_at, due_date,
        category, ${times})
      SELECT iif(n % 4, 'payable', 'receivable'), 'Conta ' || n,
        iif(n % 4, (SELECT max(id) FROM suppliers) - n % 200, NULL), iif(n % 4, NULL, 1 + n), 10 + n % 90,
        iif(n % 730 < 640, 10 + n % 90, 0), iif(n % 730 < 640, 'paid', 'open'),
        iif(n % 730 < 640, ${due} || 'T12:00:00', NULL), ${due}, 'Categoria ' || n % 12, ${due}, ${due} FROM numbers;
    INSERT INTO account_payments (account_id, amount, payment_date, payment_method, created_at)
      SELECT id, amount, due_date, 'Pix', created_at FROM accounts WHERE description LIKE 'Conta %' AND status = 'paid';
    COMMIT`)
}

/**
 * The large shop gives more credit than a shop with 20,000 entries does. What goes is whole debts: one without installments
 * would count as paid, and its sale would be sent again.
 */
function keepInstallments(db: Db, count: number): void {
  // A debt goes only if its first installment lies behind the one at place count, so a debt across
  // that border stays whole. The ids of the entries are put aside before the installments that
  // hold them are deleted. With fewer installments than count the border is NULL, and nothing
  // goes.
  db.exec(`BEGIN IMMEDIATE;
    CREATE TEMP TABLE gone AS SELECT credit_sale_id AS id FROM credit_installments GROUP BY credit_sale_id
      HAVING min(id) > (SELECT id FROM credit_installments ORDER BY id LIMIT 1 OFFSET ${count - 1});
    DELETE FROM credit_payments WHERE credit_sale_id IN (SELECT id FROM gone);
    CREATE TEMP TABLE mirrored AS SELECT account_id FROM credit_installments WHERE credit_sale_id IN (SELECT id FROM gone);
    DELETE FROM credit_installments WHERE credit_sale_id IN (SELECT id FROM gone);
    DELETE FROM accounts WHERE id IN (SELECT account_id FROM mirrored);
    DELETE FROM credit_sales WHERE id IN (SELECT id FROM gone);
    DROP TABLE mirrored;
    DROP TABLE gone;
    COMMIT`)
}

export async function measureFinance(line: Line, db: Db): Promise<void> {
  heading('Finance, with 10,000 bills beside 10,000 installments')
  keepInstallments(db, 10_000)
  giveBills(db)
  await measureLedger(line)
  await measureResults(line, db)
}

async function measureLedger(line: Line): Promise<void> {
  const page = (page: number) => line.invoke('finance:list', { page })
  note({ name: 'finance:list', ms: await time(20, page), limit: { ms: 50 } })

  const open = (await line.invoke('finance:list', { type: 'receivable', status: 'open', selection: true })).rows
  const payment = { pin: ownerPin, paymentMethod: 'Dinheiro' }
  const after: number[] = []
  for (const { id } of open.splice(0, 22)) {
    await line.invoke('finance:payment', { ...payment, id, amount: 0.5 })
    // The clock starts behind the payment; only the list is counted.
    const begun = performance.now()
    await page(1)
    after.push(performance.now() - begun)
  }
  // The first two are warm runs, which leaves twenty.
  note({ name: 'The same right after a payment', ms: median(after.slice(2)), limit: { ms: 150 } })

  const fifty = await time(9, run => {
    const chosen = open.slice(50 * run, 50 * run + 50)
    // Added up in cents from -100, so the batch pays 1 less than is owed: 10.50 and 20.25 give
    // 29.75.
    const amount = chosen.reduce((sum, { remaining }) => sum + Math.round(remaining * 100), -100) / 100
    const ids = chosen.map(({ id }) => id)
    return line.invoke('finance:batch-payment', { ...payment, ids, amount, requestId: `bench-finance-${run}` })
  })
  note({ name: 'finance:batch-payment of 50 entries', ms: fifty, limit: { ms: 200 } })
}

async function measureResults(line: Line, db: Db): Promise<void> {
  const month = { period: 'custom', ...lastWholeMonth(db) }
  const ofMonth = await time(20, () => line.invoke('finance:dashboard', month))
  note({ name: 'finance:dashboard of a month', ms: ofMonth, limit: { ms: 200 } })
  const ofAll = await time(5, () => line.invoke('finance:dashboard', { period: 'all' }))
  note({ name: 'The same of the whole history', ms: ofAll, limit: { ms: 1000 } })
}
