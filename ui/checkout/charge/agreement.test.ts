import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { ritaPin } from '../../../tests/shop'
import { addToCart } from '../../pos/cart/add-to-cart'
import { setCartQuantity } from '../../pos/cart/edit-lines'
import { chargeOf } from '../../pos/payments/paying'
import { refreshCart, setPosProducts } from '../../pos/products'
import { pos, setPos, updateDraft } from '../../pos/state'
import { applySaleDraft, saveSaleTabs } from '../../pos/tabs'
import { confirmCheckout } from '../sale/confirm'
import { keepRowsTrue, setPaymentRowMethod, splitPaymentInTwo } from '../sale/payment/rows'
import { startReceiving } from '../sale/receiving'
import { agreeBeforeCards } from './agree-ahead'
import { confirmManualCharge } from './confirm'
import { changeCurrentPixMethod, leaveCharge } from './give-up'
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

const told = vi.hoisted(() => vi.fn())
vi.mock('../../shell/kit/notices/notify', () => ({ notify: told }))

beforeAll(keepChargesStored)
beforeAll(keepRowsTrue)
beforeAll(agreeBeforeCards)
beforeEach(async () => {
  await openTill()
  told.mockClear()
})
afterEach(closeTill)

const reprice = (price: number) => void till.shop.db.prepare('UPDATE products SET price = ?').run(price)
const asked = (channel: string) => {
  const calls: string[] = []
  till.onTheWay = (name, go) => {
    if (name === channel) calls.push(name)
    return go()
  }
  return calls
}

describe('what was agreed before the money holds', () => {
  test.each([
    ['dearer', () => reprice(31.9)],
    ['deleted', () => void till.shop.db.prepare("UPDATE products SET active = 0, deleted_at = '2026-01-01'").run()],
  ])('for a parked PIX whose product is %s by the time it is paid, also over a restart', async (_, change) => {
    await receive('pix_mp')
    parkCurrentPix()
    change()
    openPage()
    await until(() => expect(pos().parkedCharges).toMatchObject([{ status: 'waiting' }]))
    follow()
    pay()
    await until(() => expect(pos().parkedCharges).toEqual([]))
    expect(sales()).toMatchObject([{ total: 50 }])
    expect(payments()).toMatchObject([{ amount: 50, external_payment_id: charges()[0]!.paymentId }])
  })

  test('for the parts that are still to be paid, also by another method and over a restart', async () => {
    await startReceiving(method('pix_mp').id)
    splitPaymentInTwo()
    setPaymentRowMethod(1, method('debit_manual').id)
    await confirmCheckout()
    follow()
    pay()
    await until(() => expect(chargeOf()).toMatchObject({ type: 'manual-terminal', index: 1 }))
    reprice(40)
    saveSaleTabs()
    openPage()
    await until(() => expect(pos().paymentRows).toHaveLength(2))
    leaveCharge()
    setPaymentRowMethod(1, method('cash').id)
    await confirmCheckout()
    await confirmManualCharge()
    expect(sales()).toMatchObject([{ total: 50 }])
  })
})

test('what the engine would refuse is said before anybody pays', async () => {
  reprice(31.9)
  const events = vi.fn()
  window.addEventListener('quorvo:products-changed', events)
  await receive('pix_mp')
  expect(told).toHaveBeenLastCalledWith(expect.stringContaining('O preço de Arroz mudou de'), 'error', 12_000)
  expect([charges(), pos().paying, pos().agreement]).toEqual([[], { at: 'choosing' }, null])
  // The till reads the catalog again, so that the next try finds the price of now.
  expect(events).toHaveBeenCalledOnce()
})

describe('a card on the shop’s own machine is agreed on as soon as it is chosen', () => {
  const dearer = () => {
    reprice(31.9)
    setPosProducts([{ id: till.line.id, name: 'Arroz', price: 31.9, stock: 99 }])
  }
  const choose = async () => {
    await startReceiving(method('debit_manual').id)
    await until(() => expect(pos().agreement).toMatchObject({ balance: 50 }))
  }

  test('so that the sum which was typed into it is stored, also at the second try', async () => {
    await choose()
    dearer()
    till.onTheWay = async (channel, go) => {
      if (channel === 'sales:create') throw new Error('Disco cheio')
      return go()
    }
    await confirmCheckout()
    expect(pos()).toMatchObject({ paying: { at: 'choosing' }, draft: { cart: [{ price: 25 }] } })
    clearWay()
    await confirmCheckout()
    expect(sales()).toMatchObject([{ total: 50 }])
  })

  test('and whoever chooses something else, or changes the sale, is asked anew', async () => {
    await choose()
    dearer()
    setCartQuantity('arroz', '1')
    await until(() => expect(pos().agreement).toMatchObject({ balance: 31.9 }))
    setPaymentRowMethod(0, method('cash').id)
    expect(pos().agreement).toBeNull()
  })

  test('and a refusal is said before anybody pays', async () => {
    till.shop.db.exec("UPDATE products SET deleted_at = 'x'")
    await startReceiving(method('debit_manual').id)
    await until(() => expect(told).toHaveBeenCalledWith(expect.stringContaining('não está disponível'), 'error', 9000))
    expect(pos().paying.at).toBe('choosing')
  })
})

test('cash waits for no word ahead of its sale', async () => {
  const agreements = asked('sales:agree')
  await receive('cash')
  expect(sales()).toHaveLength(1)
  expect(agreements).toEqual([])
})

test('while a charge runs the cart rests, and catches up when it was given up', async () => {
  await receive('pix_mp')
  const { cart } = pos().draft
  const dearer = { id: till.line.id, name: 'Arroz', price: 30, stock: 99 }
  setPosProducts([dearer])
  refreshCart()
  setCartQuantity('arroz', '5')
  expect(addToCart(dearer, 1)).toBeUndefined()
  expect(pos().draft.cart).toBe(cart)

  await changeCurrentPixMethod()
  expect(pos()).toMatchObject({ draft: { cart: [{ price: 30 }] }, paymentRows: [{ methodCode: 'cash', amount: 60 }] })
})

test('a price that changes while the cash is counted changes what is due, and the change', async () => {
  await startReceiving(method('cash').id)
  setPos(({ paymentRows }) => ({ paymentRows: [{ ...paymentRows[0]!, receivedAmount: 100 }] }))
  reprice(32)
  setPosProducts([{ id: till.line.id, name: 'Arroz', price: 32, stock: 99 }])
  expect(pos().paymentRows).toMatchObject([{ amount: 64, receivedAmount: 100 }])
  expect(told).toHaveBeenLastCalledWith(expect.stringMatching(/^Os preços mudaram: .*64,00/), 'warning')
  await confirmCheckout()
  expect(sales()).toMatchObject([{ total: 64 }])
})

test('a method whose own discount covers the whole sale ends it', async () => {
  till.shop.db.prepare("UPDATE payment_methods SET discount_fixed = 80 WHERE code = 'pix_mp'").run()
  setPos(({ paymentMethods }) => ({
    paymentMethods: paymentMethods.map(known => (known.code === 'pix_mp' ? { ...known, discount_fixed: 80 } : known)),
  }))
  await receive('pix_mp')
  expect(sales()).toMatchObject([{ total: 0 }])
  expect(charges()).toEqual([])
})

describe('a sale that was stored unheard', () => {
  /** The answer to its storing is lost. */
  async function lose() {
    till.onTheWay = async (channel, go) => {
      const answer = await go()
      if (channel === 'sales:create') throw new Error('A resposta se perdeu.')
      return answer
    }
    await receive('cash')
    clearWay()
  }

  // Nobody is shown a code for goods that are paid.
  test.each(['cash', 'pix_mp'])('leaves what came after it in the cart, when that is paid by %s', async code => {
    await lose()
    const requestId = sales()[0]!.request_id
    updateDraft({ cart: [{ ...till.line, quantity: 3 }] })
    setPaymentRowMethod(0, method(code).id)
    await confirmCheckout()
    expect([sales(), charges()]).toMatchObject([[{ total: 50 }], []])
    expect(told).toHaveBeenLastCalledWith(
      expect.stringMatching(/50,00 já estava gravada. O resto ficou no carrinho/),
      'warning',
      9000,
    )
    expect(pos()).toMatchObject({ checkoutOpen: false, draft: { cart: [{ quantity: 1, price: 25 }] } })

    await receive('cash')
    expect(sales()).toMatchObject([{ total: 50 }, { total: 25 }])
    expect(sales()[1]!.request_id).not.toBe(requestId)
  })

  test('names what it holds beyond the cart', async () => {
    await lose()
    updateDraft({ cart: [{ ...till.line, quantity: 1 }] })
    await confirmCheckout()
    expect(told).toHaveBeenLastCalledWith(expect.stringContaining('já estava gravada, com Arroz'), 'warning', 9000)
    expect(pos().draft.cart).toEqual([])
  })
})

test('no PIN lies in the page’s storage, and one from before is gone once it was read', async () => {
  const terms = { adminPin: ritaPin, installments: 2 }
  await startReceiving(method('pix_mp').id)
  await confirmCheckout()
  const charge = { ...chargeOf()!, creditTerms529: terms }
  setPos({ paying: { at: 'waiting', charge } })
  expect([...till.stored.values()].join()).not.toContain('adminPin')
  parkCurrentPix()
  expect([...till.stored.values()].join()).not.toContain('adminPin')

  const key = [...till.stored.keys()].find(name => name.includes('pending') && !name.endsWith(':open'))!
  const before = JSON.parse(till.stored.get(key)!)
  till.stored.set(
    key,
    JSON.stringify([{ ...before[0], creditTerms529: terms, retryContext516: { adminPin: ritaPin } }]),
  )
  openPage()
  await until(() => expect(pos().parkedCharges).toMatchObject([{ creditTerms529: { installments: 2 } }]))
  expect([...till.stored.values()].join()).not.toContain('adminPin')
  applySaleDraft(pos().draft)
})
