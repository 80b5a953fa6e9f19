/*
 * Takes a test till through the payment step of the checkout and checks what was charged against
 * what was stored as a sale. A test brings a payment to the point where it waits, lets the
 * provider answer with `pay`, and then compares the provider's `charges()` with the shop's
 * `sales()` and `payments()`. A waiting PIX learns of its payment by polling once `follow()` has
 * been called; until then the till knows nothing of it, which several tests use on purpose. A
 * closed page is played by `saveSaleTabs` followed by `openPage`, so the order of saving, paying
 * and opening decides what the new page finds.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { julianaPin, ritaPin } from '../../../tests/shop'
import { chargeOf, updateCharge } from '../../pos/payments/paying'
import { openPaymentKey, waitingKey } from '../../pos/payments/waiting'
import { pos, setPos } from '../../pos/state'
import { applySaleDraft, currentTabs, pendingChargesKey, saveSaleTabs } from '../../pos/tabs'
import { windows } from '../../pos/windows'
import { confirmCheckout } from '../sale/confirm'
import { setPaymentRowMethod, splitPaymentInTwo } from '../sale/payment/rows'
import { startReceiving } from '../sale/receiving'
import { confirmManualCharge, confirmManualPixReceived, confirmPixWithAuthorization } from './confirm'
import { cancelCurrentPix, changeCurrentPixMethod, retryPix } from './give-up'
import { retryParkedSale } from './parked/finish'
import { changeParkedPixMethod } from './parked/give-up'
import { parkCurrentPix } from './parked/park'
import { keepChargesStored } from './parked/storage'
import {
  charges,
  clearWay,
  closeTill,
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
} from './test-till'

/**
 * Vitest moves `vi.mock` above the imports, so the spy has to be hoisted too; a plain constant
 * would not exist yet when the factory runs.
 */
const told = vi.hoisted(() => vi.fn())
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told }))

beforeAll(keepChargesStored)
beforeEach(async () => {
  await openTill()
  // The spy lives as long as the file. Without this, a notice of the test before could satisfy
  // `toHaveBeenLastCalledWith`.
  told.mockClear()
})
afterEach(closeTill)

describe('a PIX through the provider', () => {
  test('is stored as soon as it is paid, once', async () => {
    follow()
    await receive('pix_mp')
    // The test sale is two pieces at 25, so 50 in the till's figures and 5000 in the cents of the
    // provider.
    expect(chargeOf()).toMatchObject({ type: 'pix', approved: false, pix: { amountCents: 5000 } })
    pay('accredited')
    // The polling settles the charge, not a call that could be awaited here. The emptied cart
    // shows that the sale is through, and after that the counts can be read.
    await until(() => expect(pos().draft.cart).toEqual([]))
    expect(sales()).toMatchObject([{ total: 50 }])
    expect(payments()).toMatchObject([{ method_code: 'pix_mp', external_payment_id: charges()[0]!.paymentId }])
    expect(pos()).toMatchObject({ paying: { at: 'choosing' }, checkoutOpen: false })
  })

  test('that ends unpaid makes room for a new one, with a reference of its own', async () => {
    follow()
    await receive('pix_mp')
    const { paymentId } = chargeOf()!
    // `renew` turns the ended charge into one that is unavailable, and a later round creates the
    // next. Pauses of 3 and 8 seconds lie on that path, hence the longer limit of this test.
    pay('expired')
    await until(() => expect(chargeOf()).toMatchObject({ type: 'pix', approved: false }))
    // The charge is of type `pix` before the renewal and after it. A second entry at the provider,
    // and then its id in front, tell the two apart.
    await until(() => expect(charges()).toHaveLength(2))
    await until(() => expect(chargeOf()!.paymentId).toBe(charges()[1]!.paymentId))
    expect(chargeOf()!.paymentId).not.toBe(paymentId)
    expect(charges()[1]!.externalReference).toMatch(/^PDV-RENEW-/)
  }, 20_000)

  test('whose creation was never answered is tried again as the same charge', async () => {
    // After a lost answer the till cannot know whether a charge was made. `retryPix` therefore
    // sends the old reference, and the count of one below shows that nothing was charged twice.
    till.shop.cloud.when('/api/pix', { as: 'lost', once: true })
    await receive('pix_mp')
    expect(chargeOf()).toMatchObject({ type: 'pix-unavailable', retryOnReconnect: false })
    await retryPix()
    expect(chargeOf()).toMatchObject({ type: 'pix', paymentId: charges()[0]!.paymentId })
    expect(charges()).toHaveLength(1)

    // Another attempt is another charge.
    await changeCurrentPixMethod()
    // The change of method left a cash row behind, so the row is made a PIX again before the
    // checkout is confirmed anew.
    setPaymentRowMethod(0, method('pix_mp').id)
    await confirmCheckout()
    expect(new Set(charges().map(({ externalReference }) => externalReference)).size).toBe(2)
  })

  test.each([
    ['cancelled', () => cancelCurrentPix({ pin: ritaPin, reason: 'Desistiu' })],
    ['paid in another way', changeCurrentPixMethod],
  ])('that is %s after it was paid becomes the sale', async (_, give) => {
    // Without `follow()` the till has not heard of the payment when it gives the charge up. It
    // learns it from the `approved` in the provider's answer, and settles instead of dropping the
    // charge.
    await receive('pix_mp')
    pay()
    await give()
    expect(sales()).toMatchObject([{ total: 50 }])
    expect(told).toHaveBeenLastCalledWith(expect.stringMatching(/^O PIX já estava pago/), 'warning')
  })

  test('gives way to cash', async () => {
    await receive('pix_mp')
    await changeCurrentPixMethod()
    expect(charges()).toMatchObject([{ status: 'cancelled' }])
    // The whole 50 moves to cash, because `methodInsteadOfPix` takes cash first where the shop has
    // it.
    expect(pos()).toMatchObject({
      paying: { at: 'choosing' },
      checkoutOpen: true,
      paymentRows: [{ methodCode: 'cash', amount: 50 }],
    })
    await confirmCheckout()
    expect(payments()).toMatchObject([{ method_code: 'cash', amount: 50 }])
  })

  test('is confirmed by hand only by somebody who answers for it', async () => {
    await receive('pix_mp')
    // The refusal comes before anything is settled, so the charge still waits and the second PIN
    // can confirm it.
    await expect(confirmPixWithAuthorization({ pin: julianaPin, reason: '' })).rejects.toThrow(/sem permissão/)
    await confirmPixWithAuthorization({ pin: ritaPin, reason: 'Sem internet' })
    // The prefix keeps a payment that somebody vouched for apart from one that the provider
    // confirmed, which is stored under the bare payment id.
    expect(payments()[0]!.external_payment_id).toBe(`mp-manual-${charges()[0]!.paymentId}`)
  })

  test('that was paid is not charged again when the sale could not be stored', async () => {
    follow()
    await receive('pix_mp')
    // Rejects before `go()`, so the shop never hears of the sale although the customer has paid.
    till.onTheWay = (channel, go) => (channel === 'sales:create' ? Promise.reject(new Error('Disco cheio')) : go())
    pay()
    await until(() => expect(told).toHaveBeenLastCalledWith(expect.stringContaining('Disco cheio'), 'error', 12_000))
    // The row keeps the provider's payment id. That is what lets the next `confirmCheckout` store
    // the sale without asking for the money again.
    expect(pos()).toMatchObject({
      paying: { at: 'choosing' },
      paymentRows: [{ externalPaymentId: charges()[0]!.paymentId }],
    })
    clearWay()
    await confirmCheckout()
    expect(charges()).toHaveLength(1)
    expect(sales()).toHaveLength(1)
  })
})

test('parts are collected one after the other, each by its own word', async () => {
  await startReceiving(method('cash').id)
  splitPaymentInTwo()
  await confirmCheckout()
  expect(chargeOf()).toMatchObject({ type: 'manual-cash', stepNumber: 1, stepTotal: 2, remainingAfter: 25 })
  // Two confirmations at once, as from a double click. One may count: the second must neither
  // collect the cash part twice nor confirm the PIX that follows it.
  await Promise.all([confirmManualCharge(), confirmManualCharge()])
  expect(chargeOf()).toMatchObject({ type: 'pix', stepNumber: 2, confirmedBefore: 25, remainingAfter: 0 })
  // 25 of 50 has come in, and a sale is stored when its last part is paid.
  expect(sales()).toEqual([])
  follow()
  pay()
  await until(() => expect(sales()).toMatchObject([{ total: 50 }]))
  expect(payments()).toMatchObject([
    { method_code: 'cash', amount: 25 },
    { method_code: 'pix_mp', amount: 25 },
  ])
})

test('nothing is charged for a payment that a later part would refuse', async () => {
  await startReceiving(method('pix_mp').id)
  splitPaymentInTwo()
  // The second part needs a pin pad that this till lacks. The PIX in front of it would be charged
  // first, so the empty list of charges shows that the parts are checked before any of them
  // starts.
  const tef = { ...method('debit_manual'), id: 900, code: 'tef', provider: 'tef' }
  setPos(({ paymentMethods }) => ({ paymentMethods: [...paymentMethods, tef] }))
  setPaymentRowMethod(1, 900)
  await confirmCheckout()
  expect(told).toHaveBeenLastCalledWith(expect.stringMatching(/^Pin pad indisponível/), 'error', 12_000)
  expect(charges()).toEqual([])

  // One cent short is refused with the figures.
  setPos(({ paymentRows }) => ({ paymentRows: [{ ...paymentRows[0]!, amount: 49.99, receivedAmount: 49.99 }] }))
  await confirmCheckout()
  // 50 owed less 49.99 paid leaves 0.01, and that one cent is enough to stop the payment before
  // the provider is asked.
  expect(windows().failure).toMatchObject({ balance: 50, paid: 49.99, remaining: 0.01 })
  expect(charges()).toEqual([])
})

test('without a provider the shop’s own word counts', async () => {
  till.shop.cloud.state.companies[0]!.connectedProviders = []
  await till.shop.invoke('payment-config:status')
  // The till still offers the old way. It is refused once, and the next try finds the new one.
  await receive('pix_mp')
  expect(told).toHaveBeenLastCalledWith('Escolha uma forma de pagamento ativa.', 'error', 12_000)
  await until(() => expect(method('pix_manual')).toBeDefined())
  setPaymentRowMethod(0, method('pix_manual').id)
  await confirmCheckout()
  expect(chargeOf()).toMatchObject({ type: 'pix-manual', manualWithoutQr: true })
  await Promise.all([confirmManualPixReceived(), confirmManualPixReceived()])
  expect(sales()).toHaveLength(1)
  // The mark ends in a reference, not in a time: it is the `paymentId` that the charge already
  // had, which `confirmManualPixReceived` prefers to one made from the clock.
  expect(payments()[0]!.external_payment_id).toMatch(/^pix-recebido-manual-PDV-/)
})

describe('a PIX in the background', () => {
  const front = () => pos().activeTabId

  // Returns the parked entry itself, so that a test can later compare its tab and its request id
  // with what was stored.
  async function park() {
    await receive('pix_mp')
    parkCurrentPix()
    return pos().parkedCharges.at(-1)!
  }

  test('is stored as the sale that it was, while another one is being made', async () => {
    const parked = await park()
    // Parking puts another tab in front, which leaves the till free for the next customer.
    expect(front()).not.toBe(parked.tabId)
    applySaleDraft({ ...pos().draft, cart: [{ ...till.line, quantity: 1 }] })
    const mine = front()
    follow()
    pay()
    await until(() => expect(pos().parkedCharges).toEqual([]))
    // The request id is the one from the moment of parking, so the stored sale is the parked one
    // and not the draft now in front.
    expect(sales()).toMatchObject([{ total: 50, request_id: parked.context.requestId }])
    expect(front()).toBe(mine)
    expect(pos().draft.cart).toMatchObject([{ quantity: 1 }])
    await receive('cash')
    // 50 for the two parked pieces, then 25 for the single piece sold in front meanwhile.
    expect(sales().map(({ total }) => total)).toEqual([50, 25])
  })

  test('waits with its payment when the sale cannot be stored, and is tried again as the same', async () => {
    await park()
    follow()
    // Here `go()` runs first and the error comes after it: the shop has stored the sale and the
    // till believes that it failed. The retry must end in that same sale, not in a second one.
    till.onTheWay = async (channel, go) => {
      const answer = await go()
      if (channel === 'sales:create') throw new Error('A resposta se perdeu')
      return answer
    }
    pay()
    await until(() => expect(pos().parkedCharges).toMatchObject([{ status: 'error', paymentApproved: true }]))
    clearWay()
    await retryParkedSale(pos().parkedCharges[0]!)
    expect(sales()).toHaveLength(1)
    expect(pos().parkedCharges).toEqual([])
  })

  test('comes back to the checkout to be paid in another way, as it was', async () => {
    const parked = await park()
    // Empties the cart in the parked tab. The two pieces expected below can then come from the
    // context kept with the charge alone.
    setPos(({ tabs }) => ({
      tabs: tabs.map(tab => (tab.id === parked.tabId ? { ...tab, draft: { ...tab.draft, cart: [] } } : tab)),
    }))
    await changeParkedPixMethod(parked)
    expect(charges()).toMatchObject([{ status: 'cancelled' }])
    expect(pos()).toMatchObject({
      activeTabId: parked.tabId,
      parkedCharges: [],
      checkoutOpen: true,
      draft: { cart: [{ quantity: 2 }] },
      paymentRows: [{ methodCode: 'cash', amount: 50 }],
    })
  })

  test('is refused when twelve wait already, and loses none of them', async () => {
    const first = await park()
    // One real charge and eleven copies with ids of their own make twelve, the number that the
    // notice names.
    const others = Array.from({ length: 11 }, (_, at) => ({ ...first, id: `x${at}`, tabId: `y${at}` }))
    setPos({ parkedCharges: [first, ...others] })
    applySaleDraft({ ...pos().draft, cart: [till.line] })
    await receive('pix_mp')
    parkCurrentPix()
    expect(told).toHaveBeenLastCalledWith(expect.stringMatching(/^Já há 12 vendas/), 'warning')
    // The thirteenth stays in front as a waiting PIX, so refusing to park it costs neither this
    // charge nor an older one.
    expect(chargeOf()).toMatchObject({ type: 'pix' })
    expect(pos().parkedCharges).toHaveLength(12)
  })
})

describe('the page was closed', () => {
  test.each([
    ['with the charge in front', () => {}],
    ['with the charge in the background', parkCurrentPix],
  ])('%s: a PIX paid meanwhile becomes its sale', async (_, before) => {
    await receive('pix_mp')
    before()
    // Saved before the payment: what is stored still says that the charge waits, and the payment
    // falls into the time when no page is open.
    saveSaleTabs()
    pay()
    openPage()
    // In both cases the charge comes back in the background, and the tab in front is empty for a
    // new sale.
    await until(() => expect(pos().parkedCharges).toMatchObject([{ status: 'waiting' }]))
    expect(pos().draft.cart).toEqual([])
    follow()
    await until(() => expect(sales()).toMatchObject([{ total: 50 }]))
    await until(() => expect(pos().parkedCharges).toEqual([]))
    // No tab may keep the cart of the stored sale, or it could be sold a second time.
    expect(currentTabs().flatMap(({ draft }) => draft.cart)).toEqual([])
  })

  test('with a PIX that was kept for its operator alone, and another one’s payment in front: both go on', async () => {
    await receive('pix_mp')
    saveSaleTabs()
    // `own` is the place for charges kept for the operator, `front` the one for the payment in
    // front. The saved PIX is read from `front`, where it was still the current payment.
    const [own, front] = [pendingChargesKey(), waitingKey()].map(openPaymentKey) as [string, string]
    const pix = localStorage.getItem(front)!
    openPage()
    await until(() => expect(pos().parkedCharges).toHaveLength(1))
    saveSaleTabs()

    const tabId = pos().activeTabId
    const { context, payments } = JSON.parse(pix)
    // A confirmed cash row, stored below with `charge: null`, stands for money that has come in
    // while no charge is running.
    const received = { ...payments[0], methodKind: 'cash', externalPaymentId: 'cash-confirmed-1' }
    // With the list of waiting charges emptied, the PIX has to come back from the operator's own
    // place.
    localStorage.setItem(waitingKey(), '[]')
    localStorage.setItem(own, pix)
    localStorage.setItem(front, JSON.stringify({ tabId, context, payments: [received], charge: null }))
    openPage()
    await until(() => expect(pos()).toMatchObject({ activeTabId: tabId, checkoutOpen: true }))
    expect(pos().parkedCharges).toMatchObject([{ status: 'waiting' }])
    follow()
    pay()
    await until(() => expect(sales()).toMatchObject([{ total: 50 }]))
  })

  test('while the sale was being stored: it is there once', async () => {
    follow()
    await receive('pix_mp')
    // The shop stores the sale, but the page gets no answer, as when it is closed in the middle of
    // the call.
    till.onTheWay = async (channel, go) => {
      const answer = await go()
      return channel === 'sales:create' ? new Promise(() => {}) : answer
    }
    pay()
    await until(() => expect(sales()).toHaveLength(1))
    saveSaleTabs()
    // Must come before `openPage`, or the new page would wait without end for its own
    // `sales:create`.
    clearWay()
    openPage()
    await until(() => expect(pos().parkedCharges).toHaveLength(1))
    await until(() => expect(pos().parkedCharges).toEqual([]))
    expect(sales()).toHaveLength(1)
  })

  test('between two parts: what came in is still there', async () => {
    await startReceiving(method('cash').id)
    splitPaymentInTwo()
    await confirmCheckout()
    await confirmManualCharge()
    // A PIX without a code to pay comes back in front of the operator, where the waiting PIX of
    // the tests above went to the background.
    updateCharge(chargeOf()!, { type: 'pix-unavailable' })
    saveSaleTabs()
    openPage()
    await until(() => expect(pos().checkoutOpen).toBe(true))
    // The first row keeps its confirmation and the second has none, so the 25 in cash is not
    // collected again.
    expect(pos()).toMatchObject({
      paying: { at: 'waiting', charge: { type: 'pix-unavailable', index: 1 } },
      paymentRows: [{ externalPaymentId: expect.stringMatching(/^cash-confirmed-/) }, { externalPaymentId: null }],
    })
  })
})
