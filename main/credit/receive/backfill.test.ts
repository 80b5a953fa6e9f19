/*
 * Proves that receipts for store credit which are missing among the sales are rebuilt when a
 * database is upgraded, without booking anything twice. Each test starts from a debt with a down
 * payment and one paid installment, wipes what was booked for them, and runs the upgrade. The
 * result is judged by the receipt sales and by what the drawer should hold.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cashSessionSummary } from '../../cash/summary'
import { upgrade } from '../../database/upgrade'
import { openTill } from '../../sale/sale-fixtures'
import { reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { backfillCreditReceiptSales } from './backfill'

let shop: Shop
let read: ReturnType<typeof reader>

beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  read = reader(shop)
  await sellOnCredit(shop)
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Dinheiro' })
})
afterEach(() => shop.close())

/**
 * Eight characters keep "REC-IMED", which marks a down payment, and drop the sale's own identifier
 * behind it.
 */
const receipts = () =>
  read.all(
    "SELECT total, substr(external_payment_id, 1, 8) AS receipt FROM sales WHERE sale_type = 'credit_receipt' ORDER BY total",
  )
const drawer = () => cashSessionSummary(1)!.expected
/**
 * The debt and its payments stay, since the rebuild reads from them; sale 1 is made to look like
 * goods paid at the till.
 */
const forget = () =>
  shop.db.exec(`DELETE FROM sale_items WHERE sale_id > 1; DELETE FROM sale_payments WHERE sale_id > 1; DELETE FROM sales WHERE id > 1;
    UPDATE sales SET status = 'completed', sale_type = 'sale', sale_origin = 'pos', payment_status = 'approved'`)

test('money that was never booked is found at the next opening, and its sale counts as one on credit', () => {
  const before = [receipts(), drawer()]
  forget()
  upgrade(shop.db)
  expect([receipts(), drawer()]).toEqual(before)
  expect(read.one('SELECT status, sale_type, payment_status FROM sales WHERE id = 1')).toEqual({
    status: 'credit_receivable',
    sale_type: 'credit_origin',
    payment_status: 'pending',
  })
  // SQLite counts each row written on the connection, so an equal count shows that the second run
  // stopped before its transaction.
  const changes = () => read.value('SELECT total_changes()')
  const quiet = changes()
  expect([backfillCreditReceiptSales(), changes()]).toEqual([0, quiet])
})

test('a payment that was taken back stays so, and old money is not missing in today’s drawer', () => {
  forget()
  shop.db.exec(`INSERT INTO credit_status_reversals VALUES (1, '', 'Dívida errada');
    UPDATE cash_sessions SET status = 'closed';
    INSERT INTO cash_sessions (device_fingerprint, operator_name, operator_id, opened_at, status)
      SELECT device_fingerprint, operator_name, operator_id, '2026-08-02T10:00:00.000Z', 'open' FROM cash_sessions`)
  upgrade(shop.db)
  // Payment 1 now has a reversal, so only the down payment of 20 returns, and it counts in the
  // first session.
  expect(receipts()).toEqual([{ total: 20, receipt: 'REC-IMED' }])
  expect([drawer(), cashSessionSummary(2)!.expected]).toEqual([20, 0])
})
