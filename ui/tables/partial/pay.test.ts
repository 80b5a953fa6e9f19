/*
 * Plays part payments through from opening to booking, against a test shop with a database of its
 * own. Each test gets a freshly opened till and a table 5 that owes 40, and most let a guest pay
 * 30 of it. The cases cover what happens between the money coming in and its booking: a refusal, a
 * closed page, a lost permission and a correction. Messages to the operator are caught by one
 * mock, whose last call the tests read.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ritaPin } from '../../../tests/shop'
import { confirmManualCharge } from '../../checkout/charge/confirm'
import { keepChargesStored } from '../../checkout/charge/parked/storage'
import {
  charges,
  clearWay,
  closeTill,
  method,
  openPage,
  openTill,
  sales,
  till,
  until,
} from '../../checkout/charge/test-till'
import { askedDocument } from '../../checkout/documents/load/asked'
import { loadSourceDocument } from '../../checkout/documents/load/load'
import { runCheckoutAction } from '../../checkout/sale/actions'
import { keepRowsTrue, singleMethodAllocation } from '../../checkout/sale/payment/rows'
import { isPaying } from '../../pos/payments/paying'
import { pos, setPos } from '../../pos/state'
import { saveSaleTabs } from '../../pos/tabs'
import { windows } from '../../pos/windows'
import { bringTablesToTill } from '../register'
import { keepAccount } from '../till/account'
import {
  changePartialAmount,
  choosePartialMethod,
  closeTablePartial,
  giveBackPart,
  openTablePartialPayment,
  submitTablePartialPayment,
} from './pay'
import { partial } from './state'

/**
 * Vitest moves vi.mock above the imports, where an ordinary constant would not exist yet. Creating
 * the function through vi.hoisted makes it available to the mock's factory.
 */
const told = vi.hoisted(() => vi.fn())
// The factory replaces the whole module, so every export that the loaded code uses from it has to
// be named here.
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told, tellsFailure: () => false }))
/**
 * Compared as a whole with what the operator is told, so it has to match the text in pay.ts to the
 * letter.
 */
const refusal = 'Seu operador não tem permissão para receber pagamentos parciais de mesas.'

beforeAll(() => {
  keepChargesStored()
  keepRowsTrue()
  bringTablesToTill()
})
beforeEach(async () => {
  await openTill()
  const { db } = till.shop
  // The permission for part payments is needed for the form to open at all. The single item of 40
  // is the whole bill, which is where the remainders of 10, 30 and 28 below come from.
  db.exec(`UPDATE users SET permissions_json = '["sell","cash","tables","table_partial_payment"]' WHERE username = 'juliana';
    INSERT INTO restaurant_tables (id, code, name, status, created_at, updated_at)
      VALUES (5, '5', 'Mesa 5', 'occupied', '', '');
    INSERT INTO restaurant_table_items (table_id, product_id, item_name, unit_price, total, created_at, updated_at)
      VALUES (5, 1, 'Arroz', 40, 40, '', '')`)
  setPos({ tables: true, cashKnown: true })
  openPage()
})
afterEach(closeTill)

test('the table is charged elsewhere while a guest pays a part: the money goes back with a word of the owner', async () => {
  await loadSourceDocument(askedDocument('?table=5&action=add')!, () => true)
  await openTablePartialPayment()
  changePartialAmount(30)
  choosePartialMethod(method('cash'))
  await submitTablePartialPayment()
  // The cash charge is still waiting to be confirmed when the full 40 is paid past this page. The
  // part of 30 then has no open bill to go to.
  await till.shop.invoke('sales:create', { items: [], tableId: 5, payments: [{ methodCode: 'cash', amount: 40 }] })
  await confirmManualCharge()
  expect(partial()).toMatchObject({ refused: true, form: { amount: 30 } })
  // A wrong PIN rejects before anything is cleared, so the form is still there for a second try.
  await expect(giveBackPart({ pin: '0000' })).rejects.toThrow('inválido')
  expect(partial().form).not.toBeNull()
  await giveBackPart({ pin: ritaPin })
  // The one sale left is that of the 40; the returned part adds none.
  expect([partial().form, isPaying(), sales().length]).toEqual([null, false, 1])
})

// In the first case the booking never reaches the shop. In the second it does, but the page never
// hears the answer. The page cannot tell the two apart, and both have to end with one part of 30.
test.each([
  ['before the money was booked', false],
  ['after it', true],
])('the page is closed %s: the part opens again as it was, and counts once', async (_, booked) => {
  await loadSourceDocument(askedDocument('?table=5&action=add')!, () => true)
  await openTablePartialPayment()
  changePartialAmount(30)
  choosePartialMethod(method('cash'))
  await submitTablePartialPayment()
  till.onTheWay = async (channel, go) => {
    if (channel !== 'delivery:table:partial-pay') return go()
    if (booked) await go()
    // A promise that never settles plays the answer that does not arrive. That is also why the
    // confirmation below is not awaited.
    return new Promise(() => {})
  }
  confirmManualCharge()
  await until(() => expect(sales()).toHaveLength(booked ? 1 : 0))
  saveSaleTabs()
  clearWay()
  openPage()

  await until(() => expect(partial().form).toMatchObject({ amount: 30 }))
  await until(() => expect(pos().tablePartialSummary).toMatchObject({ remaining: booked ? 10 : 40 }))
  // If the part was booked, 30 is now more than the 10 still open. It passes because the limit is
  // not applied once the money has come in, and the shop still lists one row of 30.
  await submitTablePartialPayment()
  expect(await till.shop.invoke('delivery:table:detail', { id: 5 })).toMatchObject({ paid: 30, rows: [{ amount: 30 }] })
  expect(pos()).toMatchObject({ checkoutOpen: false, paymentRows: [], draft: { tableId: '5', tablePartialPaid: 30 } })
})

test('whoever may take no part payment hears it before the guest pays', async () => {
  await loadSourceDocument(askedDocument('?table=5&action=add')!, () => true)
  await openTablePartialPayment()
  changePartialAmount(30)
  choosePartialMethod(method('pix_mp'))
  // Taken away while the form is open, so only the second check, made on submitting, can notice
  // it.
  setPos(({ operator }) => ({ operator: operator && { ...operator, permissions: ['sell', 'cash', 'tables'] } }))
  await submitTablePartialPayment()
  // No charge and no payment row: the refusal comes before the guest is asked for money.
  expect([charges(), pos().paymentRows, told.mock.lastCall?.[0]]).toEqual([[], [], refusal])
  closeTablePartial()
  await openTablePartialPayment()
  expect([partial().form, told.mock.lastCall?.[0]]).toEqual([null, refusal])
})

test('a table that is opened twice for a part, as the till’s page begins, keeps what was typed and leads back to its order', async () => {
  const opened = () => loadSourceDocument(askedDocument('?table=5&action=part')!, () => true)
  await opened()
  changePartialAmount(30)
  // The second opening finds a form and returns early; a fresh one would have put the amount back
  // to 0.
  await opened()
  expect(partial().form).toMatchObject({ amount: 30 })
  closeTablePartial()
  expect([partial().form, pos().checkoutOpen]).toEqual([null, false])
})

test('the key that offers the ways of paying leaves the whole bill alone while a guest pays a part', async () => {
  await loadSourceDocument(askedDocument('?table=5&action=add')!, () => true)
  await openTablePartialPayment()
  runCheckoutAction('finish_sale')
  expect(windows().window).toBeNull()
})

test('a part is corrected while the rest is being paid: what is due follows', async () => {
  // Of the 40, 10 is paid, so the row for the rest starts at 30. Correcting the part to 12 leaves
  // 28, and keeping the new account has to carry that into the row already on the screen.
  const part = { tableId: 5, methodId: method('cash').id, amount: 10, receivedAmount: 10 }
  const { summary } = await till.shop.invoke('delivery:table:partial-pay', part)
  await loadSourceDocument(askedDocument('?table=5&action=add')!, () => true)
  setPos({ checkoutOpen: true, paymentRows: [singleMethodAllocation(method('cash'))!.allocation] })
  expect(pos().paymentRows).toMatchObject([{ amount: 30 }])
  const correction = { mode: 'edit' as const, amount: 12, reason: 'Contei de novo', adminPin: ritaPin }
  const asked = { tableId: 5, partialId: summary.rows[0]!.id, ...correction }
  keepAccount((await till.shop.invoke('delivery:table:partial-admin', asked)).summary)
  expect(pos().paymentRows).toMatchObject([{ amount: 28, receivedAmount: 28 }])
})
