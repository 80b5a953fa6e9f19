import type { CustomerQuery, CustomerSort } from '../../main/customers/list/types'
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'
import { size } from './goods'

const debts = 10_000

/** Every second customer took something on credit. A quarter of it is paid, and some of the rest is late. */
function lend(db: Db): void {
  const numbers = (count: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`
  db.exec(`BEGIN;
    ${numbers(debts)} INSERT INTO credit_sales
        (sale_id, customer_id, principal, total_due, installments, first_due_date, booklet_enabled, note, created_at, updated_at)
      SELECT n, 1 + (n * 2) % ${size.customers}, 40, 40, 4, date(), n % 2, 'bench', '', '' FROM numbers;
    ${numbers(4)} INSERT INTO accounts
        (type, description, installment, amount, paid_amount, status, due_date, customer_id, note, created_at, updated_at)
      SELECT 'receivable', id, n, 10, iif(n = 1, 10, 0), iif(n = 1, 'paid', 'open'),
        date('now', format('%+d days', (n - 2) * 30 - id % 20)), customer_id, 'bench', '', ''
      FROM credit_sales, numbers WHERE note = 'bench';
    INSERT INTO credit_installments
        (credit_sale_id, installment_number, due_date, amount, paid_amount, status, account_id, created_at, updated_at)
      SELECT description, installment, due_date, amount, paid_amount, status, id, '', '' FROM accounts WHERE note = 'bench';
    COMMIT`)
}

const sorts: CustomerSort[] = [
  'recent',
  'oldest_purchase',
  'name_asc',
  'spent_desc',
  'purchases_desc',
  'debt_desc',
  'overdue_desc',
]
const filters: CustomerQuery[] = [
  { debtFilter: 'with_debt' },
  { debtFilter: 'no_debt' },
  { debtFilter: 'booklet_due_soon' },
  { purchaseSegment: '30' },
  { purchaseSegment: 'never' },
  { search: 'cliente 1' },
  { search: '1191001' },
]

export async function measureCustomers(line: Line, db: Db): Promise<void> {
  heading(`The list of customers, ${debts} debts among them, after something new was written each time`)
  lend(db)
  const write = db.prepare("INSERT OR REPLACE INTO settings (key, value) VALUES ('bench', hex(randomblob(9)))")
  const page = (query: CustomerQuery) =>
    time(9, run => {
      write.run()
      return line.invoke('customers:overview', { page: 1 + run, pageSize: 20, ...query })
    })
  const slowest = async (queries: CustomerQuery[]) => {
    const times: number[] = []
    for (const query of queries) times.push(await page(query))
    return Math.max(...times)
  }
  const limit = { ms: 200 }
  note({ name: 'customers:overview', ms: await page({}), limit })
  note({ name: 'In its slowest order', ms: await slowest(sorts.map(sort => ({ sort }))), limit })
  note({ name: 'With its slowest search or filter', ms: await slowest(filters), limit })
  const detail = await time(50, run => line.invoke('customer:detail', { id: 1 + 2 * run }))
  note({ name: 'customer:detail', ms: detail, limit: { ms: 50 } })
}
