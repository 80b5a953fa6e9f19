/*
 * Tests how creditStatusRefresh and recalculateCreditSaleState carry a change in a debt over to
 * the rows that depend on it. Each case starts from the same sale in two installments, alters rows
 * by plain SQL as if time or another part of the program had done so, runs one of the two and
 * compares the statuses. The clock and the database are shared within a case, so the order of the
 * steps matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../tests/shop'
import { openTill } from '../sale/sale-fixtures'
import { reader, sellOnCredit } from '../sales-history/cancel/cancel-fixtures'
import { recalculateCreditSaleState } from './recalculate'
import { creditStatusRefresh } from './status-refresh'

let shop: Shop
let read: ReturnType<typeof reader>
let id: number

/** Ana owes 80 in two installments, due on 30 August and 29 September. Her goods were a quote before. */
beforeEach(async () => {
  shop = await openTill()
  read = reader(shop)
  ;({ id } = await sellOnCredit(shop))
  shop.db.exec(`INSERT INTO service_quotes (quote_number, public_token, customer_name, status, sale_id, created_at, updated_at)
    VALUES ('Q', 'Q', 'Ana', 'pending_payment', ${id}, '', '')`)
})
afterEach(() => shop.close())

const statuses = (table: string) => read.all(`SELECT status FROM ${table} ORDER BY id`).map(({ status }) => status)
const sale = () => read.one(`SELECT payment_status, synced_at FROM sales WHERE id = ${id}`)

test('with time installments fall due; what is settled closes debt, sale, payment and quote', () => {
  // The day on which an installment is due still counts as in time, even late in the evening; it
  // turns overdue with the next date.
  shop.clock.set('2026-08-30T23:00:00Z')
  creditStatusRefresh()
  expect(statuses('credit_installments')).toEqual(['open', 'open'])
  shop.clock.set('2026-08-31T12:00:00Z')
  creditStatusRefresh()
  expect(statuses('credit_installments')).toEqual(['overdue', 'open'])

  // Each installment is left 0.003 short, 39.997 of 40, which is less than half a cent and must
  // count as paid. The sync mark is set so that its clearing can be seen.
  shop.db.exec("UPDATE credit_installments SET paid_amount = amount - 0.003; UPDATE sales SET synced_at = 'sent'")
  creditStatusRefresh()
  expect([statuses('credit_installments'), statuses('credit_sales')]).toEqual([['paid', 'paid'], ['paid']])
  expect(sale()).toEqual({ payment_status: 'approved', synced_at: null })
  expect([statuses('sale_payments'), statuses('service_quotes')]).toEqual([
    ['approved', 'approved', 'approved'],
    ['paid'],
  ])
})

test('rows that stand right are not written, whatever else was', () => {
  // This first run may still write; from here on all rows stand right.
  creditStatusRefresh()
  // SQLite counts each row written through the connection, even when the new value equals the old
  // one.
  const changes = () => Number(read.value('SELECT total_changes()'))
  // An unrelated write, because the refresh skips its searches while nothing at all was written.
  // Without it the next run would prove nothing about the searches.
  shop.db.exec("UPDATE settings SET value = value WHERE key = 'company_name'")
  const before = changes()
  creditStatusRefresh()
  expect(changes()).toBe(before)
  // All that is summed up again is the debt itself.
  const touched =
    "SELECT (SELECT COUNT(*) FROM accounts WHERE updated_at = 'x') + (SELECT COUNT(*) FROM customers WHERE updated_at = 'x') + (SELECT COUNT(*) FROM sales WHERE updated_at = 'x')"
  // The stamp "x" serves as a marker: any account, customer or sale written by this call would
  // carry it.
  recalculateCreditSaleState(1, 1, 'x')
  expect(read.value(touched)).toBe(0)
})

// Each row gives a change, then the payment status of the sale and the status of the quote that
// the refresh must leave. An unconfirmed card keeps its own status while the quote still follows
// the open debt. In the last row the debt is cancelled, but the completed sale no longer listens
// to it.
test.each([
  // The operator says how the work goes on, the debt how it is paid.
  ['a quote at work', "UPDATE service_quotes SET status = 'in_progress'", 'pending', 'in_progress'],
  ['a quote that says it is paid', "UPDATE service_quotes SET status = 'paid'", 'pending', 'pending_payment'],
  [
    'a card that nobody confirmed',
    "UPDATE sales SET payment_status = 'pending_confirmation'",
    'pending_confirmation',
    'pending_payment',
  ],
  ['a debt that was let off', "UPDATE credit_sales SET status = 'cancelled'", 'cancelled', 'cancelled'],
  [
    'a sale that was corrected to cash',
    "UPDATE credit_sales SET status = 'cancelled'; UPDATE sales SET sale_type = 'sale', status = 'completed', payment_status = 'approved'; UPDATE service_quotes SET status = 'paid'",
    'approved',
    'paid',
  ],
])('%s', (_, change, paymentStatus, quote) => {
  shop.db.exec(change)
  creditStatusRefresh()
  expect([sale()?.payment_status, statuses('service_quotes')]).toEqual([paymentStatus, [quote]])
})

test('a receivable follows its installment, and keeps the words that somebody gave it', () => {
  shop.db.exec(`UPDATE accounts SET finance_customized = 1, description = 'Dona Ana, fogão' WHERE id = 1;
    UPDATE credit_installments SET amount = 45, due_date = '2026-10-01' WHERE id = 1;
    UPDATE credit_installments SET status = 'cancelled' WHERE id = 2`)
  // The cancelled second installment drops out of the sum, so 45 is the whole debt and the whole
  // balance.
  expect(recalculateCreditSaleState(1, 1)).toMatchObject({ totalDue: 45, installments: 1, customerBalance: 45 })
  // Amount, date and status are taken from the installment in both rows; the description of the
  // first one stays because it is marked as customized.
  expect(read.all('SELECT description, amount, due_date, status FROM accounts')).toEqual([
    { description: 'Dona Ana, fogão', amount: 45, due_date: '2026-10-01', status: 'open' },
    { description: expect.stringMatching(/ - parcela 2\/2$/), amount: 40, due_date: '2026-09-29', status: 'cancelled' },
  ])
})
