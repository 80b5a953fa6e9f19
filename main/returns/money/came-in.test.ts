/*
 * Checks that a return or an exchange pays out no more than the customer has paid, whatever became
 * of the debt before. Each test starts from a credit sale and a second sale that fills the drawer,
 * so that an overpayment would show instead of failing for lack of cash. The helpers act through
 * the shop's channels, and books gives the drawer and the debt to compare.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { sellOnCredit, sellTwo } from '../../sales-history/cancel/cancel-fixtures'
import { books, cancelReturn, takeBack } from './money-fixtures'

let shop: Shop
let saleId: number
beforeEach(async () => {
  shop = await openTill({ settings: { subscription_cache: JSON.stringify({ businessModule: 'fashion' }) } })
  // Two pieces for 100: 20 at once, 80 in two installments.
  saleId = (await sellOnCredit(shop)).id
  // Others have paid, too: there would be enough to give.
  await sellTwo(shop)
})
afterEach(() => shop.close())

const by = { reason: 'Acordo', pin: ritaPin }
/**
 * Without an installment the id goes out as null, and the status applies to the whole debt.
 */
const say = (status: 'cancelled' | 'delete', installmentId?: number) =>
  shop.invoke('credit:set-status', { creditSaleId: 1, installmentId: installmentId ?? null, status, ...by })
/**
 * The requestId is fixed, so a test should pay only once through this helper.
 */
const pay = (installmentId: number) =>
  shop.invoke('credit:set-status', {
    ...{ creditSaleId: 1, installmentId, status: 'paid', paymentMethod: 'Dinheiro', requestId: 'baixa-000001' },
    ...by,
  })
const discount = (installmentId: number, reais: number) =>
  shop.invoke('credit:booklet:admin', { action: 'discount', installmentId, discount: reais, ...by })

const firstLine = () => Number(shop.db.prepare('SELECT id FROM sale_items WHERE sale_id = ?').pluck().get(saleId))
/**
 * Cash is asked for so that whatever is paid back shows in the drawer.
 */
const bringBack = (quantity: number) =>
  takeBack(shop, saleId, { items: [{ saleItemId: firstLine(), quantity }], creditDisposition: 'cash' })

/** Both pieces for something that costs one real. */
async function exchange() {
  const trinket = stockProduct({ name: 'Chaveiro', price: 1 })
  const request = {
    saleId,
    returns: [{ saleItemId: firstLine(), quantity: 2, restock: true }],
    replacements: [{ productId: trinket, quantity: 1 }],
    ...by,
  }
  // The exchange is confirmed with the hash of its own quote, so the quote has to come first.
  const { quoteHash } = await shop.invoke('fashion:exchange:quote', request)
  const confirmed = { ...request, quoteHash, requestId: 'troca-000001', paymentConfirmed: true }
  return shop.invoke('fashion:exchange:create', confirmed)
}

test('who was let off a part does not owe it again for goods that the shop has', async () => {
  const reopen = () => shop.invoke('credit:set-status', { creditSaleId: 1, installmentId: 2, status: 'open', ...by })
  await say('cancelled', 2)
  const first = await bringBack(1)
  await reopen()
  // The drawer held 120, and one of two pieces gives back half of the 20 paid. The reopened debt
  // is 40, half of the original 80.
  expect(books(shop)).toMatchObject({ drawer: 110, debt: 40 })
  await say('cancelled', 2)
  const last = await bringBack(1)
  // With both pieces back nothing is left to owe, so the installment stays closed until a return
  // is cancelled.
  await expect(reopen()).rejects.toThrow('Cancele antes a devolução.')
  // Undone in reverse, the latest return first.
  for (const { return_id } of [last, first]) await cancelReturn(shop, return_id)
  await exchange()
  await expect(reopen()).rejects.toThrow('“Lançar valor no fiado”')
})

// Each row gives the case, what the customer has paid by then, and the steps that lead there. An
// installment is 40, so one paid on top of the first 20 makes 60.
describe.each<[string, number, () => unknown]>([
  ['20 at once, the rest is owed', 20, () => {}],
  ['one installment paid', 60, () => pay(1)],
  ['one installment let off', 20, () => say('cancelled', 2)],
  ['one installment deleted', 20, () => say('delete', 2)],
  ['one paid, the other let off', 60, async () => [await pay(1), await say('cancelled', 2)]],
  ['a discount on one', 20, () => discount(2, 30)],
  ['a discount on one, the other paid', 60, async () => [await discount(2, 30), await pay(1)]],
  ['the whole debt cancelled', 20, () => say('cancelled')],
  ['one paid, then the whole debt cancelled', 60, async () => [await pay(1), await say('cancelled')]],
])('no more goes back than came in: %s', (_, cameIn, before) => {
  let start: ReturnType<typeof books>
  beforeEach(async () => {
    await before()
    start = books(shop)
    // Guards the table itself: 100 from the other sale plus what this customer paid.
    expect(start.drawer).toBe(100 + cameIn)
  })

  test('all at once', async () => {
    await bringBack(2)
    expect(books(shop)).toMatchObject({ drawer: 100, debt: 0 })
  })

  // Two halves must add up to the same payout as one full return.
  test('one after the other', async () => {
    await bringBack(1)
    await bringBack(1)
    expect(books(shop)).toMatchObject({ drawer: 100, debt: 0 })
  })

  // The books must match entirely after the cancellation, and the full return that follows must
  // pay as if the first had never been.
  test('cancelled again, and once more', async () => {
    const { return_id } = await bringBack(1)
    await cancelReturn(shop, return_id)
    expect(books(shop)).toEqual(start)
    await bringBack(2)
    expect(books(shop)).toMatchObject({ drawer: 100, debt: 0 })
  })

  test('for a cheaper piece', async () => {
    await exchange()
    // Pieces for 100 against one for 1 leave 99, which clears the debt first. Owing 80, the
    // customer gets 19 of the 20 paid; owing 40 after one installment was let off, 59 would
    // remain, but only the 20 goes back.
    const goesBack = Math.min(cameIn, 99 - start.debt)
    expect(books(shop)).toMatchObject({ drawer: 100 + cameIn - goesBack, debt: 0 })
  })
})
