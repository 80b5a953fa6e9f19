/*
 * Checks that reports see sales less what came back while the stored rows keep their first
 * figures. One test looks at the rewriting of queries alone; the others sell, take goods back
 * through the shop's own calls and then read through the report connection. Each opens its own
 * shop and counts on its sale being the only one there, which is why many queries name no sale.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cash, openTill, stockProduct } from '../../sale/sale-fixtures'
import { cancelReturn, knownCustomer, pix, sell, takeBack } from '../money/money-fixtures'
import { reportDb, reportQuery } from '../report-db'
import { saleAfterReturns } from './sale-for-cloud'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

// Keywords and table names match in whatever case, and line breaks stay. A longer name such as
// sales_sums is left alone, since an underscore ends no word. A statement that starts with UPDATE
// is not touched, not even in its subquery.
test.each([
  ['select count(*) from sales', 'select count(*) from report_sales447'],
  [
    'WITH a AS (SELECT 1) SELECT * FROM\n  sales s JOIN Sale_Payments p ON p.sale_id = s.id',
    'WITH a AS (SELECT 1) SELECT * FROM\n  report_sales447 s JOIN report_sale_payments447 p ON p.sale_id = s.id',
  ],
  ['SELECT 1 FROM sales_sums JOIN sale_items_old', 'SELECT 1 FROM sales_sums JOIN sale_items_old'],
  ['UPDATE sales SET total = (SELECT total FROM sales)', 'UPDATE sales SET total = (SELECT total FROM sales)'],
])('%s', (asked, read) => expect(reportQuery(asked)).toBe(read))

test('reports follow a return and its cancelling, the stored sale stays', async () => {
  const shirt = stockProduct({ price: 50, cost: 20 })
  const customerId = knownCustomer('Ana')
  const sale = await sell(shop, { items: [{ id: shirt, quantity: 2 }], customerId }, 100)
  // The vendor is written straight to the tables, so that the performance report has a row to show
  // for this sale.
  shop.db.exec(`INSERT INTO vendors (name, commission_percent, created_at, updated_at) VALUES ('Bia', 10, '', '');
    UPDATE sales SET vendor_id = 1`)
  const [line] = (await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })).items
  shop.login(ritaPin)
  // Puts the vendor report beside direct reads of sale, payments and lines, so that one comparison
  // shows whether they agree.
  const figures = async () => {
    const [vendor] = await shop.invoke('vendors:performance', {})
    const { total, status } = reportDb().prepare('SELECT * FROM sales').get() as { total: number; status: string }
    const paid = reportDb().prepare('SELECT sum(amount) FROM sale_payments').pluck().get()
    const sold = reportDb().prepare('SELECT sum(quantity) FROM sale_items').pluck().get()
    return [vendor!.sale_count, vendor!.total_sales, vendor!.total_profit, total, status, paid, sold]
  }
  // Two shirts at 50 make 100; less their cost of 2 × 20 the profit is 60.
  const whole = [1, 100, 60, 100, 'completed', 100, 2]
  expect(await figures()).toEqual(whole)

  // One shirt back leaves 50, and 50 - 20 = 30 of profit. The sale still counts as completed.
  const half = await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  expect(await figures()).toEqual([1, 50, 30, 50, 'completed', 50, 1])
  // With nothing left the sale reads as 'returned' and drops out of the vendor's count.
  const rest = await takeBack(shop, sale.id, { items: [{ saleItemId: line!.id!, quantity: 1 }] })
  expect(await figures()).toEqual([0, 0, 0, 0, 'returned', 0, 0])
  expect(shop.db.prepare('SELECT total, status FROM sales').raw().get()).toEqual([100, 'completed'])

  // The key must end in the id of the stored line, which is how the line is found again. The
  // single stock movement is there to show that it passes through unchanged.
  const items = [{ itemKey: `x:${line!.id}`, quantity: 2, total: 100, profit: 60 }]
  const sent = { status: 'completed', total: 100, items, stockMovements: [1] }
  // What reads as 'returned' here is sent as 'cancelled'. None of the 2 shirts is left, so the
  // line's share is 0 / 2 and its figures become 0, while the original keeps its 100.
  expect(saleAfterReturns(sale.id, sent)).toMatchObject({
    ...{ status: 'cancelled', total: 0, profit: 0, stockMovements: [1] },
    returnAdjustment447: { amount: 100, originalTotal: 100 },
    originalSale447: { status: 'completed', total: 100, payments: [{ methodCode: 'cash', amount: 100 }] },
    items: [{ quantity: 0, total: 0, profit: 0 }],
  })
  // The views count active returns alone, so cancelling both brings the first figures back.
  await cancelReturn(shop, rest.return_id)
  await cancelReturn(shop, half.return_id)
  expect(await figures()).toEqual(whole)
  // The very same object comes back, not a copy, once nothing is returned.
  expect(saleAfterReturns(sale.id, sent)).toBe(sent)
})

test('what is left of a sale that was paid in three ways is the sum of the three', async () => {
  const items = [{ id: stockProduct({ price: 3.33 }), quantity: 3 }]
  const payments = [cash(3.33), pix(3.33, 'one'), pix(3.33, 'two')]
  const sale = await sell(shop, { items, payments, customerId: knownCustomer('Ana') }, 9.99)
  const { items: sold } = await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })
  await takeBack(shop, sale.id, { items: [{ saleItemId: sold[0]!.id!, quantity: 1.5 }] })
  // Half of 9.99 goes back as 5.00, which leaves 4.99. The running sums of the payments round to
  // 1.66, 3.33 and 4.99, so they show 1.66, 1.67 and 1.66. Rounded one by one they would come to
  // 4.98.
  const sums = reportDb().prepare('SELECT total, (SELECT ROUND(SUM(amount), 2) FROM sale_payments) FROM sales')
  expect(sums.raw().get()).toEqual([4.99, 4.99])
})

test('what was paid for a debt and went back comes off its receipts to the cent', async () => {
  const items = [{ id: stockProduct({ price: 5 }), quantity: 2 }]
  const payments = [{ methodCode: 'credit_store', amount: 3.34 }, cash(3.33), pix(3.33)]
  const creditTerms = { adminPin: ritaPin, installments: 1, interestPercent: 0 }
  const sale = await sell(shop, { items, payments, creditTerms, customerId: knownCustomer('Ana') }, 10)
  shop.login(ritaPin)
  // The only installment, 3.34 without interest, is paid before the return, so that money has to
  // go back and not a debt become smaller.
  await shop.invoke('credit:receive', { installmentId: 1, pin: ritaPin, paymentMethod: 'Pix' })
  const { items: sold } = await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })
  await takeBack(shop, sale.id, { items: [{ saleItemId: sold[0]!.id!, quantity: 1 }] })
  // One of two equal items is returned, so 5 of the 10 stays on the receipts. Rounding the sum
  // clears what adding decimals leaves behind.
  const receipts = reportDb().prepare("SELECT ROUND(SUM(total), 2) FROM sales WHERE sale_type = 'credit_receipt'")
  expect(receipts.pluck().get()).toBe(5)
})

test('whoever takes fees and tax off what is left of a sale comes to its net revenue', async () => {
  // Tax and fee are both 4 percent: on 10.30 that is 0.41 each to the cent, and half of it falls
  // between two cents.
  shop.db.exec(`UPDATE settings SET value = '4' WHERE key = 'default_tax_rate';
    UPDATE payment_methods SET fee_mode = 'percent', fee_percent = 4 WHERE code = 'pix_manual'`)
  const items = [{ id: stockProduct({ price: 5.15 }), quantity: 2 }]
  const sale = await sell(shop, { items, payments: [pix(10.3)], customerId: knownCustomer('Ana') }, 10.3)
  const { items: sold } = await shop.invoke('returns:sale-detail', { saleId: sale.id, pin: ritaPin })
  await takeBack(shop, sale.id, { items: [{ saleItemId: sold[0]!.id!, quantity: 1 }] })
  const left = reportDb().prepare('SELECT total, payment_fee_total, tax_total, net_revenue FROM sales')
  // Net revenue follows from the rounded figures: 5.15 - 0.2 - 0.2 = 4.75. Taking off 0.205 twice
  // would give 4.74.
  expect(left.raw().get()).toEqual([5.15, 0.2, 0.2, 4.75])
})
