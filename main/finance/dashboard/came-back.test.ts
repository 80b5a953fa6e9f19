/*
 * Takes a shop through credit sales, returns, cancellations and refunds, and asks the finance
 * dashboard after each stage what was earned. Both tests read the same three figures through one
 * helper, which also holds the payments against the sales total. The steps build on each other, so
 * their order matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { cancelReturn, takeBack } from '../../returns/money/money-fixtures'
import { saleReturnDetail } from '../../returns/money/sale-detail'
import { saleAfterReturns } from '../../returns/reports/sale-for-cloud'
import { openTill } from '../../sale/sale-fixtures'
import { cancel, sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
})
afterEach(() => shop.close())

/**
 * Gives sales, cost of goods and profit, in that order. The ways of paying must add up to the
 * sales every time, or money would be counted that no payment explains.
 */
async function earned() {
  const { summary, payments } = await shop.invoke('finance:dashboard', {})
  const { total_sales, product_cost, real_net_profit } = summary
  expect(payments.reduce((sum, { amount }) => sum + amount, 0)).toBeCloseTo(total_sales, 4)
  return [total_sales, product_cost, real_net_profit]
}
const back = (saleId: number, quantity: number) =>
  takeBack(shop, saleId, {
    items: [{ saleItemId: saleReturnDetail(saleId).items[0]!.id!, quantity }],
    creditDisposition: 'pix',
  })
const pay = (installmentId: number) => shop.invoke('credit:pay', { installmentId, pin: ritaPin })

test('money for goods that came back is earned by nobody, also where it came in for a debt', async () => {
  // Two at 50 that cost 4 each: 20 at once, 80 in two installments.
  const { id: saleId } = await sellOnCredit(shop)
  await pay(1)
  await pay(2)
  expect(await earned()).toEqual([100, 8, 92])
  const half = await back(saleId, 1)
  expect(await earned()).toEqual([50, 4, 46])
  // Marks the sales as sent, so that the zero below proves the mark is gone after the second
  // return. COUNT skips nulls.
  shop.db.exec("UPDATE sales SET synced_at = 'x'")
  const rest = await back(saleId, 1)
  expect(await earned()).toEqual([0, 0, 0])
  // The Host counts what other registers tell it.
  expect(shop.db.prepare('SELECT COUNT(synced_at) FROM sales').pluck().get()).toBe(0)
  const sent = { status: 'completed', total: 40, items: [] }
  expect(saleAfterReturns(saleId + 2, sent)).toMatchObject({ status: 'cancelled', total: 0, originalSale447: sent })

  await cancelReturn(shop, rest.return_id)
  await cancelReturn(shop, half.return_id)
  // With the sale itself cancelled, the 100 received stays in the sales, but neither cost nor
  // profit remains.
  await cancel(shop, saleId)
  // It is the customer's, whenever it leaves.
  expect(await earned()).toEqual([100, 0, 0])
  expect(await shop.invoke('dashboard:summary', {})).toMatchObject({ revenue: 100, profit: 0 })
  const refund = shop.db.prepare("SELECT id FROM accounts WHERE type = 'payable'").pluck().get() as number
  await shop.invoke('finance:payment', { id: refund, amount: 100, pin: ritaPin, paymentMethod: 'Pix' })
  // Paying the customer back is no expense: it would otherwise push the profit to -100.
  expect(await earned()).toEqual([100, 0, 0])
})

test('what is paid after a return pays for the goods that stayed', async () => {
  // All 100 is on credit, so nothing has been paid yet when one of the two comes back. The payment
  // then brings 50, against a cost of 4.
  const { id: saleId } = await sellOnCredit(shop, { payments: [{ methodCode: 'credit_store', amount: 100 }] })
  await back(saleId, 1)
  await pay(1)
  expect(await earned()).toEqual([50, 4, 46])
})
