/*
 * Charges that are left, parked or handed over are driven through a till, to show that a payment
 * arriving afterwards still ends in a sale or in a message. The tests start from a freshly opened
 * till: receive begins a payment, a step of giving up or parking follows, and pay marks it paid.
 * The outcome is read from the page's state, the stored sales and the recorded notices. Those
 * notices go to one shared mock, which is emptied before the next test.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { julianaPin, ritaPin } from '../../../tests/shop'
import { chargeOf } from '../../pos/payments/paying'
import { setCashStatus } from '../../pos/running/cash-status'
import { pos, setPos } from '../../pos/state'
import { saveSaleTabs } from '../../pos/tabs'
import { confirmCheckout } from '../sale/confirm'
import { closeCheckout } from '../sale/receiving'
import { changeCurrentPixMethod, leaveCharge } from './give-up'
import { cancelPendingPix, changeParkedPixMethod } from './parked/give-up'
import { parkCurrentPix } from './parked/park'
import { keepChargesStored } from './parked/storage'
import { setCharges } from './state'
import {
  charges,
  clearWay,
  closeTill,
  connectTerminal,
  enter,
  follow,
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
 * vi.mock is moved above the imports, so its factory can only use a function that vi.hoisted has
 * created just as early.
 */
const told = vi.hoisted(() => vi.fn())
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told }))

beforeAll(keepChargesStored)
beforeEach(async () => {
  await openTill()
  // Cleared after the till has opened, so that a notice raised while opening does not count for
  // the test.
  told.mockClear()
})
afterEach(closeTill)

/**
 * Joined with line breaks, so that a pattern with ^ and the m flag can match the start of any
 * single notice.
 */
const said = () => told.mock.calls.map(([text]) => text).join('\n')

describe('a card at the connected terminal', () => {
  beforeEach(async () => {
    connectTerminal()
    follow()
  })
  // Waits until the charge in front carries the id of the newest order. The last one is taken
  // because a second try adds another.
  const ordered = () =>
    until(() => expect(chargeOf()).toMatchObject({ type: 'point', orderId: charges().at(-1)!.paymentId }))

  async function order() {
    await receive('debit_manual')
    await ordered()
  }

  test('that was approved is never left', async () => {
    await order()
    pay()
    // Leaving asks about the order first. Since it was paid, the payment is stored and the cart
    // emptied instead of going back to the choice.
    await leaveCharge()
    expect(payments()).toMatchObject([{ method_code: 'debit_manual', external_payment_id: charges()[0]!.paymentId }])
    expect(pos().draft.cart).toEqual([])
  })

  test('that was refused ends the wait, and the next try is another order', async () => {
    await order()
    pay('rejected')
    await until(() => expect(chargeOf()).toBeNull())
    expect(said()).toContain('não aprovou')
    await confirmCheckout()
    await ordered()
    // Two different references in the set prove that the second try did not reuse the refused
    // order.
    expect(new Set(charges().map(({ externalReference }) => externalReference)).size).toBe(2)
  })

  test.each([
    ['still waits there', () => {}],
    ['cannot be asked about', () => till.shop.cloud.when('/api/point/status', { status: 503 })],
  ])('that %s is left with a warning', async (_, before) => {
    await order()
    before()
    // The dialog's own way out would ask nobody.
    closeCheckout()
    // Closing the checkout must leave the charge in place; only leaveCharge lets it go, and with
    // the warning.
    expect(chargeOf()).not.toBeNull()
    await leaveCharge()
    expect(pos()).toMatchObject({ paying: { at: 'choosing' }, checkoutOpen: true })
    expect(said()).toContain('cancele também na maquininha')
  })

  test.each([
    ['', order],
    [
      ' before the terminal had answered',
      async () => {
        // The answer comes late, so the charge exists at the provider while the till has no order
        // id yet. listenForLeft ignores a card without that id, so it has to be known before the
        // payment can be told.
        till.shop.cloud.when('/api/point/order', { late: 400, once: true })
        await receive('debit_manual')
        await until(() => expect(charges()).toHaveLength(1))
      },
    ],
  ])('that was left%s and is paid after all is told', async (_, begin) => {
    await begin()
    await leaveCharge()
    pay()
    await until(() => expect(said()).toMatch(/^Cartão de R\$\s50,00 aprovado depois/m))
  })

  test('whose order was never answered is asked for as the same one', async () => {
    till.shop.cloud.when('/api/point/order', { as: 'lost', once: true })
    // The order reaches the provider but its answer is lost. The count stays at one before and
    // after the sale, so asking again did not charge a second time.
    await receive('debit_manual')
    await until(() => expect(charges()).toHaveLength(1))
    pay()
    await until(() => expect(sales()).toHaveLength(1))
    expect(charges()).toHaveLength(1)
  }, 10_000)

  test('whose order was refused is told at once', async () => {
    till.shop.cloud.when('/api/point/order', { status: 422, body: { error: 'Maquininha desligada' } })
    await receive('debit_manual')
    await until(() => expect(said()).toContain('Maquininha desligada'))
    expect(pos()).toMatchObject({ paying: { at: 'choosing' }, checkoutOpen: true })
  })
})

test('a PIX that was changed without a network and is paid after all is told', async () => {
  await receive('pix_mp')
  // The network is cut only while the method is changed. It has to be back before the payment, or
  // the question about the PIX left behind would get no answer.
  const back = till.shop.cloud.when('*', { as: 'cut' })
  await changeCurrentPixMethod()
  back()
  pay()
  await until(() => expect(said()).toMatch(/^PIX de R\$\s50,00 pago depois/m))
})

describe('a PIX in the background', () => {
  // Leaves one PIX waiting in the background and returns it as the state holds it.
  async function park() {
    await receive('pix_mp')
    parkCurrentPix()
    return pos().parkedCharges[0]!
  }

  test.each([
    ['', () => {}],
    [' after the page was opened anew', openPage],
  ])('that was paid without a sale is given back only by who answers for it%s', async (_, later) => {
    await park()
    follow()
    // Only the storing of the sale fails, everything else passes. The PIX is therefore paid
    // without a sale, which gives it the status 'error'.
    till.onTheWay = (channel, go) => (channel === 'sales:create' ? Promise.reject(new Error('Disco cheio')) : go())
    pay()
    await until(() => expect(pos().parkedCharges).toMatchObject([{ status: 'error' }]))
    later()
    // Changing the method needs no PIN, so it must not make a paid charge disappear.
    await changeParkedPixMethod(pos().parkedCharges[0]!)
    expect(pos().parkedCharges).toMatchObject([{ status: 'error' }])

    // cancelPendingPix is given only a PIN and a reason; the charge it acts on is the one named by
    // cancellingId.
    setCharges({ cancellingId: pos().parkedCharges[0]!.id })
    await expect(cancelPendingPix({ pin: julianaPin, reason: 'Desistiu' })).rejects.toThrow(/autorização/)
    await cancelPendingPix({ pin: ritaPin, reason: 'Desistiu' })
    expect(pos().parkedCharges).toEqual([])
    expect(said()).toMatch(/Devolva R\$\s50,00 por PIX: o programa não devolve\./)
  })

  test('that is paid while no register is open becomes a sale of the next one', async () => {
    await park()
    await till.shop.invoke('cash:close', { closingAmount: 0, authorizationPin: julianaPin } as never)
    // The register was closed past the page, so the page's own state has to be told too.
    setPos({ cashSession: null })
    pay()
    follow()
    // That nothing happens cannot be waited for with until, so a fixed pause gives a sale the time
    // to appear wrongly.
    await new Promise(later => setTimeout(later, 400))
    expect(pos().parkedCharges).toMatchObject([{ status: 'waiting' }])
    await till.shop.invoke('cash:open', { openingAmount: 0 } as never)
    setCashStatus(await till.shop.invoke('cash:quick-status'))
    await until(() => expect(sales()).toMatchObject([{ total: 50 }]))
  })

  test('is still the provider’s when its sale failed in front and the page was closed', async () => {
    follow()
    await receive('pix_mp')
    till.onTheWay = (channel, go) => (channel === 'sales:create' ? Promise.reject(new Error('Disco cheio')) : go())
    pay()
    await until(() => expect(said()).toContain('Disco cheio'))
    clearWay()
    openPage()
    await until(() => expect(sales()).toHaveLength(1))
    // The id of the first charge shows that the sale was made from the payment already received.
    expect(payments()).toMatchObject([{ external_payment_id: charges()[0]!.paymentId }])
  })

  test.each([
    ['in the background', parkCurrentPix],
    ['in front', () => {}],
  ])('%s stays with the till when somebody else takes it over', async (_, before) => {
    await receive('pix_mp')
    before()
    // The tabs are saved before the operator changes, as the parked charge is expected to belong
    // to one of them afterwards.
    saveSaleTabs()
    const juliana = pos().operator!
    enter((await till.shop.invoke('operator:switch-admin', { pin: ritaPin })) as never)
    await until(() => expect(pos().parkedCharges).toMatchObject([{ status: 'waiting' }]))
    expect(pos().tabs.map(({ id }) => id)).toContain(pos().parkedCharges[0]!.tabId)
    expect(said()).toMatch(/1 venda aguarda PIX|estava aguardando um PIX/)
    follow()
    pay()
    await until(() => expect(sales()).toMatchObject([{ total: 50 }]))
    await until(() => expect(pos().parkedCharges).toEqual([]))

    await till.shop.invoke('operator:return-to-cash-operator')
    enter(juliana)
    // Back with the first operator, the goods already sold must not turn up in a cart again.
    expect(pos().tabs.flatMap(({ draft }) => draft.cart)).toEqual([])
  })
})
