/*
 * Replays counts, returns and corrections of a paid order that still waits, then lets it leave and
 * be brought, reading the product's stock after both. The steps go through the shop's own calls,
 * so noteCountedShelf and settleCountedShelf are tried together with the sale they belong to.
 * Depot and sale are shared by the helpers and made afresh before each case.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { SaleResult } from '../../../../common/selling/sale'
import { takeBack } from '../../../../main/returns/money/money-fixtures'
import { cash } from '../../../../main/sale/sale-fixtures'
import { julianaPin, ritaPin } from '../../../../tests/shop'
import { type Depot, home, openDepot } from '../delivery-fixtures'

let depot: Depot
let saleId: number
/** Of ten cylinders four are paid and wait for their driver. */
beforeEach(async () => {
  depot = await openDepot()
  const { shop, gas, ana } = depot
  const paid = await shop.invoke('sales:create', {
    requestId: 'four',
    items: [{ id: gas, quantity: 4 }],
    payments: [cash(440)],
    deliveryCheckout524: { customer: { id: ana, ...home } },
  })
  saleId = (paid as SaleResult).id
})
afterEach(() => depot.shop.close())

const books = () => depot.shop.db.prepare('SELECT stock FROM products WHERE id = ?').pluck().get(depot.gas)

const steps = {
  async count(there: number) {
    // Only the count is typed under ritaPin; julianaPin logs in again for whatever step comes
    // next.
    depot.shop.login(ritaPin)
    await depot.shop.invoke('products:save', { id: depot.gas, data: { stock: there } })
    depot.shop.login(julianaPin)
  },
  async return(quantity: number) {
    const { items } = await depot.shop.invoke('returns:sale-detail', { saleId, pin: ritaPin })
    await takeBack(depot.shop, saleId, { customerId: depot.ana, items: [{ saleItemId: items[0]!.id!, quantity }] })
  },
  correct: (quantity: number) =>
    depot.shop.invoke('sales:update-items', {
      ...{ saleId, pin: ritaPin, reason: 'Quer menos' },
      items: [{ productId: depot.gas, quantity, unitPrice: 110 }],
    }),
}

type Step = [keyof typeof steps, number]

// A count of 10 while 4 are sold notes -4; three that come back make 13, and leaving takes 4, so 9
// are left. Where another count follows the return, the old note is dropped and only 1 is noted: 9
// - 1 = 8. With all four back nothing is noted, and 10 stay.
test.each<{ goes: string; road: Step[]; left: number }>([
  {
    goes: 'counted after three came back',
    road: [
      ['return', 3],
      ['count', 10],
    ],
    left: 9,
  },
  {
    goes: 'counted before three came back',
    road: [
      ['count', 10],
      ['return', 3],
    ],
    left: 9,
  },
  {
    goes: 'counted before and after',
    road: [
      ['count', 10],
      ['return', 3],
      ['count', 9],
    ],
    left: 8,
  },
  {
    goes: 'counted before and after it was corrected',
    road: [
      ['count', 9],
      ['correct', 1],
      ['count', 9],
    ],
    left: 8,
  },
  {
    goes: 'counted before and after more were added',
    road: [
      ['count', 9],
      ['correct', 5],
      ['count', 9],
    ],
    left: 4,
  },
  {
    goes: 'counted after all came back',
    road: [
      ['count', 10],
      ['return', 4],
      ['count', 10],
    ],
    left: 10,
  },
])('an order that changed before it leaves: the shelf was $goes', async ({ road, left }) => {
  for (const [step, quantity] of road) await steps[step](quantity)
  await depot.leave(await depot.ask('detail', { id: 1 }))
  expect(books()).toBe(left)
  await depot.bring({ id: 1 })
  // Bringing a paid order must take nothing more: its sale took the goods at the counter, and the
  // note was settled when it left.
  expect(books()).toBe(left)
})
