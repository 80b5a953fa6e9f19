import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { cashSessionSummary } from '../cash/summary'
import { openTill } from '../sale/sale-fixtures'

let shop: Shop

/** A former Host gave Ana something for 80, of which it has received 20: here it is an entry of the ledger. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  shop.db.exec(`INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '');
    INSERT INTO accounts (type, description, category, installment, customer_id, amount, paid_amount, due_date, created_at, updated_at)
    VALUES ('receivable', 'Fiado venda V7 - parcela 1/1', 'Fiado / convênio', '1/1', 1, 80, 20, '2026-08-30',
      '2026-07-31T09:00:00.000Z', '')`)
})
afterEach(() => shop.close())

const paid = { pin: ritaPin, paymentMethod: 'Dinheiro' }
const set = (status: 'paid' | 'open') => shop.invoke('finance:set-status', { id: 1, status, ...paid })
async function books() {
  const { summary } = await shop.invoke('finance:dashboard')
  return [cashSessionSummary(1)!.drawerExpected, summary.real_net_profit, summary.receivable_open]
}

test.each<[string, () => Promise<unknown>]>([
  ['at the till', () => shop.invoke('credit:customer-receive', { customerId: 1, ...paid })],
  ['in the ledger', () => shop.invoke('finance:payment', { id: 1, amount: 60, ...paid })],
  ['as settled', () => set('paid')],
])('money for a former Host’s debt, received %s, lies in the drawer and is earned once', async (_, receive) => {
  const [drawer] = await books()
  expect(await books()).toEqual([drawer, 0, 60])
  await receive()
  expect(await books()).toEqual([drawer! + 60, 60, 0])
  // It was a mistake: that money goes back, and so does what the former Host had received.
  await set('open')
  expect(await books()).toEqual([drawer, -20, 80])
})
