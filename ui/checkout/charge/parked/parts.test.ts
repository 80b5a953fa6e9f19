/*
 * Plays parked PIX payments through against a test till with a shop database: changing the method,
 * cancelling, paying late, reloading the page and switching the operator. Most tests begin with
 * waitBeside or receive, act through the functions of give-up, and then compare the till state,
 * the stored payments and the notices. The notices are caught by a mock that is emptied before
 * each test. The charge storage is started once for the whole run, while the till is opened and
 * closed around each test.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { ritaPin } from '../../../../tests/shop'
import { chargeOf, updateCharge } from '../../../pos/payments/paying'
import { openPaymentKey, salesAwaitingPix, waitingKey } from '../../../pos/payments/waiting'
import { pos, setPos } from '../../../pos/state'
import { applySaleDraft, saleTabsKey, saveSaleTabs } from '../../../pos/tabs'
import { confirmCheckout } from '../../sale/confirm'
import { splitPaymentInTwo } from '../../sale/payment/rows'
import { startReceiving } from '../../sale/receiving'
import { confirmManualCharge } from '../confirm'
import { setCharges } from '../state'
import {
  charges,
  closeTill,
  enter,
  follow,
  method,
  openPage,
  openTill,
  pay,
  payments,
  receive,
  sales,
  till,
  until,
} from '../test-till'
import { cancelPendingPix, changeParkedPixMethod } from './give-up'
import { parkCurrentPix } from './park'
import { keepChargesStored } from './storage'

/**
 * Vitest moves vi.mock above the imports, so the mock function has to be made in vi.hoisted to
 * exist by then.
 */
const told = vi.hoisted(() => vi.fn())
vi.mock('../../../shell/kit/notices/notify', () => ({ notify: told }))

beforeAll(keepChargesStored)
beforeEach(async () => {
  await openTill()
  // Cleared after opening, so that notices from the opening do not count.
  told.mockClear()
})
afterEach(closeTill)

/**
 * Holds what went through warn too, as the check for "continua no canto" shows.
 */
const said = () => told.mock.calls.map(([text]) => text).join('\n')
const parked = () => pos().parkedCharges.at(-1)!

/** The page goes in the middle of a payment, and is there again. */
async function openAnew() {
  saveSaleTabs()
  openPage()
  await new Promise(later => setTimeout(later, 20))
}

/** 25 of the 50 are there already, the other 25 wait as a PIX when the page goes. */
async function waitBeside(code: string) {
  // The first confirmation starts the charge for the 25 of the given method; confirming that by
  // hand moves on to the second row, the PIX at index 1.
  await startReceiving(method(code).id)
  splitPaymentInTwo()
  await confirmCheckout()
  await confirmManualCharge()
  expect(chargeOf()).toMatchObject({ type: 'pix', index: 1 })
  await openAnew()
  expect(parked()).toMatchObject({ status: 'waiting' })
}

async function cancel() {
  setCharges({ cancellingId: parked().id })
  await cancelPendingPix({ pin: ritaPin, reason: 'Desistiu' })
}

describe('a PIX that waits beside a part that was paid', () => {
  test('is paid in another way, and nothing else is', async () => {
    await waitBeside('debit_manual')
    await changeParkedPixMethod(parked())
    expect(pos()).toMatchObject({ parkedCharges: [], checkoutOpen: true })
    expect(pos().paymentRows).toMatchObject([
      { methodCode: 'debit_manual', amount: 25, externalPaymentId: expect.stringMatching(/^terminal-manual-/) },
      { methodCode: 'cash', amount: 25, externalPaymentId: null },
    ])
    // Only the cash is still to be paid. Exactly two stored payments prove that the debit part was
    // not taken twice.
    await confirmCheckout()
    await confirmManualCharge()
    expect(payments()).toMatchObject([
      { method_code: 'debit_manual', amount: 25 },
      { method_code: 'cash', amount: 25 },
    ])
  })

  test.each([
    ['debit_manual', /Devolva R\$\s25,00 por Débito: o programa não devolve\./],
    ['cash', /Entregue R\$\s25,00 do caixa aberto\./],
  ])('says what goes back when its sale is cancelled: %s', async (code, back) => {
    await waitBeside(code)
    await cancel()
    expect(said()).toMatch(back)
  })

  // The money arrives before the sale is given up, so both ways find the PIX paid and end in
  // completeParkedCharge. Nothing may be said about giving money back, because the sale stands.
  test.each([
    ['given up', () => changeParkedPixMethod(parked())],
    ['cancelled', cancel],
  ])('is the sale, with all of its parts, when the customer pays while it is %s', async (_, give) => {
    await waitBeside('debit_manual')
    pay()
    await give()
    expect(payments()).toMatchObject([{ method_code: 'debit_manual' }, { method_code: 'pix_mp' }])
    expect(said()).not.toMatch(/Devolva|Entregue/)
  })

  test('waits where it is while another sale is being paid', async () => {
    await waitBeside('debit_manual')
    applySaleDraft({ ...pos().draft, cart: [till.line] })
    await receive('pix_mp')
    const front = chargeOf()
    await changeParkedPixMethod(parked())
    // Refused by needsScreen: the parked sale has two parts, its tab is not in front, and another
    // sale is being paid. That comes before the call to the shop, so both charges are still
    // pending there.
    expect([chargeOf(), parked().status]).toEqual([front, 'waiting'])
    expect(charges().map(({ status }) => status)).toEqual(['pending', 'pending'])
  })

  test('loses nothing when somebody else takes the till over while it is let go', async () => {
    await waitBeside('debit_manual')
    const rita = (await till.shop.invoke('operator:switch-admin', { pin: ritaPin })) as never
    // Lets the real call finish and switches the operator before its answer arrives: the PIX is
    // let go already, but the screen belongs to somebody else.
    till.onTheWay = async (channel, go) => {
      const answer = await go()
      if (channel === 'pix:change-method') enter(rita)
      return answer
    }
    await changeParkedPixMethod(parked())
    expect(parked().status).toBe('waiting')
    expect(said()).toContain('continua no canto')
    // The second try has the screen for itself and brings the sale back with its debit part.
    await changeParkedPixMethod(parked())
    expect(pos().paymentRows).toMatchObject([{ methodCode: 'debit_manual', amount: 25 }, { methodCode: 'cash' }])
  })
})

test('money that came in has its sale again where the tab is gone', async () => {
  await startReceiving(method('cash').id)
  splitPaymentInTwo()
  await confirmCheckout()
  await confirmManualCharge()
  // With the saved tabs removed as well, the sale can only come from what was stored with its
  // payment.
  updateCharge(chargeOf()!, { type: 'pix-unavailable' })
  saveSaleTabs()
  localStorage.removeItem(saleTabsKey())
  openPage()
  await until(() => expect(pos().paymentRows).toMatchObject([{ methodCode: 'cash', amount: 25 }, { amount: 25 }]))
  expect(pos().draft.cart).toMatchObject([{ quantity: 2 }])
})

test('a table that was served since is not said to be cancelled with its PIX', async () => {
  till.shop.db.exec(
    `INSERT INTO restaurant_tables (id, code, name, status, content_revision, created_at, updated_at)
     VALUES (5, '5', 'Mesa 5', 'occupied', 7, '', '')`,
  )
  await receive('pix_mp')
  parkCurrentPix()
  const { tabId } = parked()
  // The table is put into the tab after parking, so the parked sale knows nothing of it. The tab
  // outlives cancelComanda, and the notice has to say so.
  setPos(({ tabs }) => ({
    tabs: tabs.map(tab => (tab.id === tabId ? { ...tab, draft: { ...tab.draft, tableId: '5' } } : tab)),
  }))
  await cancel()
  expect(said()).toContain('continua aberta')
  expect(said()).not.toContain('cancelada')
})

describe('a PIX that was in front when the page went', () => {
  const awaited = () => salesAwaitingPix(pos())

  test('is over once its sale was cancelled', async () => {
    await receive('pix_mp')
    await openAnew()
    expect(awaited()).toBe(1)
    await cancel()
    expect(awaited()).toBe(0)
    // A second reload shows that the cancelled charge is gone from storage too, not just from the
    // screen.
    await openAnew()
    expect(pos().parkedCharges).toEqual([])
  })

  test.each([
    ['', () => {}],
    [' nor by what an earlier version has left', () => localStorage.setItem(openPaymentKey(waitingKey()), left)],
  ])('is not sold again after its sale was taken back%s', async (_, before) => {
    await receive('pix_mp')
    // A copy of the stored payment while it still waited. The second case puts it back after the
    // sale was cancelled, as if it had never been cleared.
    left = localStorage.getItem(openPaymentKey(waitingKey()))!
    await openAnew()
    follow()
    pay()
    await until(() => expect(pos().parkedCharges).toEqual([]))
    const [{ id: saleId }] = till.shop.db.prepare<[], { id: number }>('SELECT id FROM sales').all() as [{ id: number }]
    await till.shop.invoke('sales:cancel', { saleId, reason: 'Desistiu da compra', pin: ritaPin } as never)
    before()
    await openAnew()
    // Nothing can be awaited for a sale that must not come, so this leaves time for one to appear.
    // The cancelled sale keeps its row, hence one and not none.
    await new Promise(later => setTimeout(later, 400))
    expect(sales()).toHaveLength(1)
  })
  let left = ''
})

test('a PIX in the background keeps its payment beside another one', async () => {
  await waitBeside('debit_manual')
  applySaleDraft({ ...pos().draft, cart: [{ ...till.line, quantity: 1 }] })
  await receive('pix_mp')
  parkCurrentPix()
  // parkCurrentPix adds at the end, so the split sale that was parked first comes first.
  const [split, whole] = pos().parkedCharges
  // With the split sale in front and its debit part paid, the second call cannot take the screen.
  // Its sale has a single payment, so it is not held in the corner but goes to its tab, and the
  // rows in front stay as they are.
  await changeParkedPixMethod(split!)
  expect(pos().paymentRows).toHaveLength(2)
  // Money has come in for the sale in front: the other one waits in its tab.
  await changeParkedPixMethod(whole!)
  expect(pos().paymentRows).toMatchObject([{ amount: 25 }, { methodCode: 'cash', amount: 25 }])
})
