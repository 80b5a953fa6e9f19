/*
 * Checks what a return does to a sale on credit: the goods first lower what is still owed, and
 * only what was really paid comes back as money or a voucher. The sale is mostly the one from
 * sellOnCredit, two pieces worth 50 each with 20 paid at once and two installments of 40. Tests
 * compare books before and after, and cancel returns to see that the installments are restored.
 * Some write to credit_installments directly, to stand for changes made between a return and its
 * cancellation.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../../tests/shop'
import { openTill, stockProduct } from '../../sale/sale-fixtures'
import { sellOnCredit } from '../../sales-history/cancel/cancel-fixtures'
import { books, cancelReturn, knownCustomer, sell, takeBack, withCredit } from './money-fixtures'
import { saleReturnDetail } from './sale-detail'

let shop: Shop
beforeEach(async () => {
  shop = await openTill()
})
afterEach(() => shop.close())

const itemsOf = (saleId: number) => saleReturnDetail(saleId).items.map(({ id }) => id!)

test('a refund comes after the debt, which falls from its end; both come back with the goods', async () => {
  // 20 at once, 80 in two installments.
  const sale = await sellOnCredit(shop)
  const before = books(shop)
  expect(before).toMatchObject({ debt: 80, drawer: 20 })
  const items = [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 1 }]
  // Cash needs its own PIN besides the one for the return, and the refusal must come before
  // anything is booked.
  await expect(takeBack(shop, sale.id, { items, creditDisposition: 'cash', refundAdminPin: '' })).rejects.toThrow(
    'Informe o PIN',
  )
  const half = await takeBack(shop, sale.id, { items, creditDisposition: 'cash' })
  // One piece is worth 50 and 80 are owed, so all of it goes against the debt and no cash moves.
  // The last installment gives its 40 and the first one 10, leaving 30.
  expect(half).toMatchObject({ debt_cents: 5000, refund: null })
  const owed = shop.db.prepare('SELECT amount, status FROM credit_installments').raw()
  expect(owed.all()).toEqual([
    [30, 'open'],
    [0, 'paid'],
  ])
  expect(books(shop)).toEqual({ ...before, debt: 30 })

  const rest = await takeBack(shop, sale.id, { items, creditDisposition: 'cash' })
  // The second piece is worth 50 again, but only 30 are owed. The other 20 are what was paid at
  // once, and they leave the drawer.
  expect(rest).toMatchObject({ debt_cents: 3000, refund: { amount_cents: 2000 } })
  expect(books(shop)).toEqual({ ...before, debt: 0, drawer: 0 })
  // The later return goes first. Cancelling the earlier one before it would find the first
  // installment at 0 instead of the 30 it left behind, and would be refused.
  await cancelReturn(shop, rest.return_id)
  await cancelReturn(shop, half.return_id)
  expect(books(shop)).toEqual(before)
  expect(owed.all()).toEqual([
    [40, 'open'],
    [40, 'open'],
  ])
})

test.each(['cancelled', 'delete'] as const)('nobody gets back what they never paid: debt %s', async status => {
  // 20 at once; the rest was let go before the goods came back.
  const sale = await sellOnCredit(shop)
  // The 80 are let go before any goods return, so 20 is all that the customer ever paid.
  await shop.invoke('credit:set-status', { creditSaleId: 1, status, reason: 'Acordo', pin: ritaPin })
  const items = [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 1 }]
  const returns = []
  for (let piece = 0; piece < 2; piece++)
    returns.push(await takeBack(shop, sale.id, { items, creditDisposition: 'cash' }))
  // The first piece is worth 50 but brings only the 20 that were paid; nothing is left for the
  // second.
  expect(returns).toMatchObject([{ refund: { amount_cents: 2000 } }, { refund: null }])
  expect(books(shop)).toMatchObject({ debt: 0, drawer: 0 })
  if (status === 'delete') return

  // Nor do they owe for goods that the shop has again.
  const reopen = () =>
    shop.invoke('credit:set-status', { creditSaleId: 1, status: 'open', reason: 'Engano', pin: ritaPin })
  // Reopening is refused while returns stand against the debt. With both cancelled the goods are
  // sold again, and 80 owed and 20 in the drawer are back.
  await expect(reopen()).rejects.toThrow('Cancele antes a devolução.')
  for (const { return_id } of returns) await cancelReturn(shop, return_id)
  await reopen()
  expect(books(shop)).toMatchObject({ debt: 80, drawer: 20 })
})

test('a voucher that paid down a debt is money, also once the rest was let go', async () => {
  const customerId = knownCustomer('Ana')
  // Ana pays 20 and brings the goods back, which makes the voucher of 20 used below.
  const first = await sell(shop, { items: [{ id: stockProduct({ price: 20 }), quantity: 1 }], customerId }, 20)
  const { code } = await takeBack(shop, first.id, { items: [{ saleItemId: itemsOf(first.id)[0]!, quantity: 1 }] })
  const credit = await shop.invoke('customer-credit:authorize', { customerId, maxAmount: 100, code: code! })
  const payments = [{ methodCode: 'credit_store', amount: 80 }, withCredit(credit)]
  const sale = await sellOnCredit(shop, { customerId, payments })
  await shop.invoke('credit:set-status', { creditSaleId: 1, status: 'cancelled', reason: 'Acordo', pin: ritaPin })
  const items = [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 2 }]
  // Both pieces are worth 100. The 80 let go still count as debt and give no credit, while the 20
  // paid by voucher come back as a new one.
  expect(await takeBack(shop, sale.id, { items })).toMatchObject({ issued_cents: 2000, debt_cents: 8000 })
})

test('a return stays when its installment changed since', async () => {
  const sale = await sellOnCredit(shop)
  const items = [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 1 }]
  const { return_id } = await takeBack(shop, sale.id, { items })
  // The return left this installment at 30 with nothing paid. A payment since then makes the
  // stored earlier state wrong, so it must not be written back.
  shop.db.exec('UPDATE credit_installments SET paid_amount = 10 WHERE installment_number = 1')
  await expect(cancelReturn(shop, return_id)).rejects.toThrow('A parcela foi alterada depois da devolução.')
  // Nor does the debt grow under a bank slip for what was left of it.
  const slip = (status: string) =>
    shop.db.exec(
      `UPDATE credit_installments SET paid_amount = 0, booklet_payment_id = 'B', booklet_payment_status = '${status}'`,
    )
  // With paid_amount at 0 again the figures match what the return left, and the check for a live
  // charge is reached.
  slip('pending')
  await expect(cancelReturn(shop, return_id)).rejects.toThrow('Cancele a cobrança Pix/boleto ativa')
  slip('cancelled')
  // And nothing comes back that somebody has ended.
  shop.db.exec("UPDATE credit_installments SET status = 'cancelled'")
  // The figures still match, so it is the status alone that stops the cancellation.
  await expect(cancelReturn(shop, return_id)).rejects.toThrow('A parcela foi alterada depois da devolução.')
})

test('a sale stays on credit after its return: at once, nobody has paid for what came back', async () => {
  const { id: saleId } = await sellOnCredit(shop)
  const { return_id } = await takeBack(shop, saleId, { items: [{ saleItemId: itemsOf(saleId)[0]!, quantity: 1 }] })
  const methodId = Number(shop.db.prepare("SELECT id FROM payment_methods WHERE code = 'cash'").pluck().get())
  const correct = () =>
    shop.invoke('sales:change-payment-method', { saleId, methodId, pin: ritaPin, reason: 'Pagou em dinheiro' })
  // The return has already taken 50 off the debt, so the sale cannot be turned into one paid in
  // cash. Once the return is cancelled the full 100 go into the drawer.
  await expect(correct()).rejects.toThrow('já foi abatida desta dívida')
  expect(books(shop)).toMatchObject({ drawer: 20, debt: 30 })
  await cancelReturn(shop, return_id)
  await correct()
  expect(books(shop)).toMatchObject({ drawer: 100, debt: 0 })
})

test('interest for delay falls with the rest', async () => {
  const { id } = await sellOnCredit(shop)
  // Each installment is 50, with 10 of interest and 10 for delay. The return of 0.9 pieces is
  // worth 45, so the last one falls to 5 and both interest fields to 0 instead of below it.
  shop.db.exec(`UPDATE credit_installments SET amount = 50, interest_amount = 10, late_interest_amount = 10`)
  const interest = shop.db
    .prepare('SELECT amount, interest_amount, late_interest_amount FROM credit_installments')
    .raw()
  const { return_id } = await takeBack(shop, id, { items: [{ saleItemId: itemsOf(id)[0]!, quantity: 0.9 }] })
  expect(interest.all()).toEqual([
    [50, 10, 10],
    [5, 0, 0],
  ])
  // Cancelling must bring back all three figures, not just the amount.
  await cancelReturn(shop, return_id)
  expect(interest.all()).toEqual([
    [50, 10, 10],
    [50, 10, 10],
  ])
})

test.each([
  ['a charge that the bank would collect', 'pay-1', 'pending', 'Cancele a cobrança Pix/boleto ativa'],
  ['a code on the own PIX key', 'MANUAL-1', 'pending', ''],
  ['a charge that was refunded', 'pay-1', 'refunded', ''],
])('a return of a sale with %s', async (_, id, status, refusal) => {
  const sale = await sellOnCredit(shop)
  // Both installments get the charge, so it does not matter which one the return reaches first.
  // Where it goes through, 50 of the 80 come off.
  shop.db.prepare('UPDATE credit_installments SET booklet_payment_id = ?, booklet_payment_status = ?').run(id, status)
  const back = () => takeBack(shop, sale.id, { items: [{ saleItemId: itemsOf(sale.id)[0]!, quantity: 1 }] })
  if (refusal) await expect(back()).rejects.toThrow(refusal)
  else expect((await back()).debt_cents).toBe(5000)
})
