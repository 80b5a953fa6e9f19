import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { setSettings } from '../../frame/settings'
import { notesOf, openFiscalTill, sellWithNote } from '../issue/issue-fixtures'
import { processFiscalRetryQueue } from '../queue/run'
import { activatePaidFiscalRequests497 } from './activate'

let shop: Shop
beforeEach(async () => {
  shop = await openFiscalTill()
})
afterEach(() => shop.close())

/** Sold on store credit with the note after the last installment; two of them, both paid. */
async function paidOnCredit(): Promise<number> {
  const saleId = await sellWithNote(shop)
  shop.db.exec(`DELETE FROM fiscal_retry_queue WHERE sale_id = ${saleId};
    UPDATE sales SET fiscal_requested = 0, requested_document_type = 'non_fiscal', requested_fiscal_environment = '',
      status = 'credit_receivable', sale_type = 'credit_origin', sale_origin = 'credit_sale',
      fiscal_payment_policy = 'after_payment', fiscal_payment_state = 'waiting_payment',
      fiscal_payment_document_type = 'nfce', fiscal_payment_environment = 'production' WHERE id = ${saleId};
    INSERT OR IGNORE INTO customers (id, name, created_at, updated_at) VALUES (7, 'Ana', '', '');
    INSERT INTO credit_sales (id, sale_id, customer_id, principal, total_due, installments, first_due_date, status, created_at, updated_at)
      VALUES (${saleId}, ${saleId}, 7, 20, 20, 2, '2026-08-01', 'paid', '', '');
    INSERT INTO credit_installments (credit_sale_id, installment_number, due_date, amount, paid_amount, status, created_at, updated_at)
      VALUES (${saleId}, 1, '2026-08-01', 10, 10, 'paid', '', ''), (${saleId}, 2, '2026-09-01', 10, 10, 'paid', '', '')`)
  return saleId
}
const stateOf = (saleId: number) =>
  shop.db.prepare('SELECT fiscal_payment_state FROM sales WHERE id = ?').pluck().get(saleId)

test('the last installment is paid: the next run of the queue brings the note', async () => {
  const saleId = await paidOnCredit()
  expect(await processFiscalRetryQueue()).toMatchObject({ issued: 1 })
  expect([stateOf(saleId), notesOf(shop).length]).toEqual(['queued', 1])
  expect(shop.db.prepare('SELECT status FROM sales').pluck().get()).toBe('credit_receivable')
})

const other = `INSERT INTO fiscal_documents (sale_id, document_type, environment, status, access_key, created_at, updated_at)`
test.each([
  ['one cent is missing', 'UPDATE credit_installments SET paid_amount = 9.99 WHERE id = 1', 'waiting_payment'],
  ['the debt was imported', "UPDATE credit_sales SET source = 'imported'", 'waiting_payment'],
  ['the sale is not settled', "UPDATE sales SET payment_status = 'pending'", 'waiting_payment'],
  [
    'another computer sold it',
    "UPDATE sales SET origin_device_fingerprint = 'x', origin_hardware_hash = '', origin_device_id = '', cash_session_id = NULL",
    'waiting_payment',
  ],
  ['the sale was cancelled', "UPDATE sales SET status = 'refunded', payment_status = 'refunded'", 'cancelled'],
  ['a service is among the items', "UPDATE sale_items SET product_type_snapshot = 'service'", 'blocked_service'],
  [
    'the recipient of an NF-e has no number',
    "UPDATE sales SET fiscal_payment_document_type = 'nfe'",
    'blocked_recipient',
  ],
  ['its note was cancelled', `${other} VALUES (1, 'nfce', 'production', 'cancelled', '', '', '')`, 'blocked_cancelled'],
  ['it has its note', `${other} VALUES (1, 'nfce', 'production', 'Emitida', '', '', '')`, 'already_issued'],
  ['another model may exist', `${other} VALUES (1, 'nfe', 'production', 'error', '1', '', '')`, 'blocked_model'],
  [
    'a person asked for another model',
    "UPDATE sales SET fiscal_requested = 1, requested_document_type = 'nfe'",
    'manual_request',
  ],
])('%s', async (_, change, expected) => {
  const saleId = await paidOnCredit()
  shop.db.exec(change)
  activatePaidFiscalRequests497()
  expect(stateOf(saleId)).toBe(expected)
  expect(shop.db.prepare('SELECT count(*) FROM fiscal_retry_queue').pluck().get()).toBe(0)
})

test('sales that still wait, or fail, hold up nobody behind them; practice lets all wait', async () => {
  const [waiting, failing, paid] = [await paidOnCredit(), await paidOnCredit(), await paidOnCredit()]
  shop.db.exec(`UPDATE credit_sales SET status = 'open' WHERE sale_id = ${waiting};
    CREATE TRIGGER fault BEFORE INSERT ON fiscal_retry_queue WHEN NEW.sale_id = ${failing} BEGIN SELECT RAISE(ABORT, 'x'); END`)
  setSettings({ fiscal_training_mode: '1', fiscal_environment: 'homologation' })
  expect(activatePaidFiscalRequests497()).toEqual([])
  setSettings({ fiscal_training_mode: '0', fiscal_environment: 'production' })
  activatePaidFiscalRequests497()
  expect([waiting, failing, paid].map(stateOf)).toEqual(['waiting_payment', 'waiting_payment', 'queued'])
  expect(shop.db.prepare('SELECT fiscal_requested FROM sales WHERE id = ?').pluck().get(failing)).toBe(0)
})
