/*
 * Cancels sales on credit through the shop's requests and checks what becomes of the debt, the
 * money already paid, the stock and the receipts. Each test starts from one sale with a down
 * payment and two open installments. Money paid earlier should appear as a payable to the
 * customer, once, while credit the customer used comes back without one. The last tests settle
 * when a bank charge still holds a cancellation back.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Shop } from '../../../tests/shop'
import { openTill } from '../../sale/sale-fixtures'
import { cancel, reader, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { hasLiveCharge } from '../live-charge'

let shop: Shop
let read: ReturnType<typeof reader>
let id: number
let number: string

/** Ana took goods for 100, paid 20 at once and owes 80. */
beforeEach(async () => {
  shop = await openTill()
  read = reader(shop)
  ;({ id, number } = await sellOnCredit(shop))
})
afterEach(() => shop.close())

/**
 * Money to be given back is booked as a payable, which sets it apart from the receivables of the
 * installments.
 */
const refunds = () => read.all("SELECT description, person, amount, status FROM accounts WHERE type = 'payable'")
/**
 * Distinct values, so a single entry in the result proves that every matching row has that status.
 */
const statuses = (table: string, condition = 'TRUE') =>
  read.all(`SELECT DISTINCT status FROM ${table} WHERE ${condition}`).map(({ status }) => status)
const owed = () => read.value('SELECT credit_balance FROM customers')
/**
 * The down payment is booked as a sale of its own with this type, so it exists before any
 * installment is paid.
 */
const receiptId = () => read.value("SELECT id FROM sales WHERE sale_type = 'credit_receipt'") as number

/** Ana brings 30 of her first installment. */
const receive = (receipt = 'REC-1') =>
  shop.db.exec(`UPDATE credit_installments SET paid_amount = 30 WHERE id = 1;
    INSERT INTO credit_payments (credit_sale_id, installment_id, customer_id, receipt_number, amount, payment_date, created_at)
      VALUES (1, 1, 1, '${receipt}', 30, '2026-08-01', '')`)

test('the debt ends with its sale, and what was paid is to be given back', async () => {
  receive()
  shop.db.exec(
    `INSERT INTO service_quotes (quote_number, public_token, customer_name, status, sale_id, created_at, updated_at) VALUES ('Q', 'Q', 'Ana', 'pending_payment', ${id}, '', '')`,
  )
  // 50 is the 20 paid at the counter plus the 30 brought for the first installment.
  expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({
    credit: true,
    installments: 2,
    refundAmount: 50,
    blocked: false,
    alreadyCancelled: false,
  })
  expect(await cancel(shop, id)).toMatchObject({ credit: { creditSaleId: 1, refundAmount: 50 } })
  // One entry carries both sums, because the first debt of a sale takes on what was paid besides.
  expect(refunds()).toEqual([
    { description: `Devolver recebimentos • fiado ${number}`, person: 'Ana', amount: 50, status: 'open' },
  ])
  for (const table of ['credit_sales', 'credit_installments', 'service_quotes'])
    expect(statuses(table)).toEqual(['cancelled'])
  expect(statuses('accounts', "type = 'receivable'")).toEqual(['cancelled'])
  expect(read.all('SELECT paid_amount FROM credit_installments')).toEqual([{ paid_amount: 30 }, { paid_amount: 0 }])
  // Nothing is owed any more, and the two pieces sold are back, from 8 to 10.
  expect([owed(), read.value('SELECT stock FROM products')]).toEqual([0, 10])
  // The money is still in the drawer.
  expect(statuses('sales', "sale_type = 'credit_receipt'")).toEqual(['completed'])
})

test('through the receipt of a payment the sale that it was paid for goes, once', async () => {
  const receipt = receiptId()
  expect(await shop.invoke('sales:cancel-preview', { saleId: receipt })).toMatchObject({
    receipt: true,
    rootSaleId: id,
  })
  // The receipt points to its sale as parent, so that sale is the one cancelled, and the 20 paid
  // at once are to be given back.
  expect(await cancel(shop, receipt)).toMatchObject({ saleId: id, credit: { refundAmount: 20 } })
  // The sale behind the receipt is cancelled by now, so the second attempt changes nothing and
  // writes no further refund.
  expect(await cancel(shop, receipt)).toEqual({ ok: true, saleId: id, alreadyCancelled: true })
  expect([refunds().length, read.value('SELECT stock FROM products')]).toEqual([1, 10])
})

test('a receipt of an older debt takes that debt back and stays itself; one without any debt says so', async () => {
  const receipt = receiptId()
  // Without a parent sale the debt can be found only by the payment number. No payment with REC-1
  // exists yet, hence the refusal first.
  shop.db.exec(`UPDATE sales SET parent_sale_id = NULL, external_payment_id = 'REC-1' WHERE id = ${receipt}`)
  await expect(cancel(shop, receipt)).rejects.toThrow('Recebimento sem fiado vinculado.')
  receive()
  // Now the payment leads to the debt. The refund is 30 and not 50, since the down payment belongs
  // to a sale that this receipt no longer names.
  expect(await cancel(shop, receipt)).toMatchObject({ saleId: receipt, credit: { refundAmount: 30 } })
  expect(statuses('sales', `id = ${receipt}`)).toEqual(['completed'])
  // The goods were not returned with the debt, so the stock stays at 8.
  expect([owed(), read.value('SELECT stock FROM products')]).toEqual([0, 8])
  expect(await cancel(shop, receipt)).toMatchObject({ alreadyCancelled: true })
})

/**
 * Ends the debt while its sale stands, as when it was let go earlier without a refund being
 * written down.
 */
const debtEnds = "UPDATE credit_sales SET status = 'cancelled'; UPDATE credit_installments SET status = 'cancelled'"
// The last column lists the expected refunds. A sale corrected to cash leaves none here, a debt
// let go leaves 30 + 20 = 50, and a deleted debt leaves the 20 of the down payment.
test.each([
  ['was corrected to cash', `${debtEnds}; UPDATE sales SET sale_type = 'sale', status = 'completed' WHERE id = 1`, []],
  ['was let off its debt', debtEnds, [50]],
  ['lost its debt', 'DELETE FROM credit_payments; DELETE FROM credit_installments; DELETE FROM credit_sales', [20]],
])('a sale on credit that %s can still be cancelled', async (_, change, refunded) => {
  // Must run before the change, which in one row deletes the payment again and in the others
  // cancels a debt already paid in part.
  receive()
  shop.db.exec(change)
  expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({
    credit: false,
    alreadyCancelled: false,
  })
  expect(await cancel(shop, id)).not.toHaveProperty('alreadyCancelled')
  expect(refunds().map(({ amount }) => amount)).toEqual(refunded)
  expect([statuses('sales', `id = ${id}`), read.value('SELECT stock FROM products')]).toEqual([['cancelled'], 10])
})

test('credit that the customer paid with is no money to give back, and is not lost', async () => {
  // The 20 now count as credit the customer used, which is left out of the sum to be given back.
  shop.db.exec("UPDATE sale_payments SET method_code = 'customer_credit' WHERE method_code = 'cash'")
  expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({ refundAmount: 0 })
  // Read before cancelling, to look up the same receipt afterwards.
  const receipt = receiptId()
  await cancel(shop, id)
  expect([owed(), read.value('SELECT stock FROM products'), refunds()]).toEqual([0, 10, []])
  // The receipt that booked it goes with it.
  expect(statuses('sales', `id = ${receipt}`)).toEqual(['cancelled'])
  expect(statuses('sale_payments', `sale_id = ${receipt}`)).toEqual(['cancelled'])
})

test('a slip that the customer can still pay stops it', async () => {
  const charge = (status: string) =>
    shop.db.exec(
      `UPDATE credit_installments SET booklet_payment_id = 'B1', booklet_payment_status = '${status}' WHERE id = 2`,
    )
  charge('pending')
  expect(await shop.invoke('sales:cancel-preview', { saleId: id })).toMatchObject({ blocked: true })
  await expect(cancel(shop, id)).rejects.toThrow('Há cobrança bancária ativa neste fiado.')
  // The refused cancellation left the debt open and the full 80 owed.
  expect([statuses('credit_sales'), owed()]).toEqual([['open'], 80])
  // The slip keeps its id; its state alone releases the debt, and the capital letter makes no
  // difference.
  charge('Expired')
  await cancel(shop, id)
})

// Without an id there is no charge. With one, an empty state still counts as live, so a charge
// whose state is not known yet holds the debt.
test.each([
  ['', '', false],
  ['B1', '', true],
  ['B1', 'in_process', true],
  ['MANUAL-7', 'manual', false],
  ['B1', 'charged_back', false],
  ['B1', 'accredited', false],
])('a charge "%s" in state "%s" is live: %s', (booklet_payment_id, booklet_payment_status, live) => {
  expect(hasLiveCharge({ booklet_payment_id, booklet_payment_status })).toBe(live)
})
