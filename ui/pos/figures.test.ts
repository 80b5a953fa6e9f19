import { expect, test } from 'vitest'
import type { CartLine } from '../../common/selling/sale'
import { createSaleTab, emptySaleDraft } from './drafts'
import { checkoutFigures, type FiguresInput, noPayment, saleDiscountFor, totalOfTab, wayToTotal } from './figures'
import type { LoadedSource, PaymentRow, PosPaymentMethod, SaleDraft } from './types'

const goods = (price: number, quantity = 1, more = {}): CartLine => ({
  id: 1,
  line_key: `${price}`,
  name: '',
  price,
  quantity,
  ...more,
})
const paid = (methodKind: string, amount: number, receivedAmount = amount, more = {}) =>
  ({
    methodId: 1,
    methodKind,
    methodCode: methodKind,
    amount,
    receivedAmount,
    installments: 1,
    externalPaymentId: null,
    ...more,
  }) as PaymentRow

const figures = (draft: Partial<SaleDraft>, more: Partial<FiguresInput> = {}) => checkoutFigures(till(draft, more))
const till = (draft: Partial<SaleDraft>, more: Partial<FiguresInput> = {}): FiguresInput => ({
  businessProfile: 'retail',
  draft: { ...emptySaleDraft(), ...draft },
  ...noPayment,
  ...more,
})

const bottle = goods(5, 2, { returnable_charge: 1 })
const surcharge = { surchargeMode: 'percent' as const, surchargeValue: 10 }
const plan = { items: [{ productId: 1, planContractId: 3, creditsUsed: 4, creditsPerUnit: 2 }] }

test.each<[string, Partial<SaleDraft>, Partial<FiguresInput>, number]>([
  // Eight times 3.32667 is 26.61 only for who rounds too late.
  ['every line in cents', { cart: Array.from({ length: 8 }, () => goods(9.99, 0.333)) }, {}, 26.64],
  ['with its surcharge', { cart: [goods(100)], ...surcharge }, {}, 110],
  ['less its discount', { cart: [goods(100)], ...surcharge, discount: 15 }, {}, 95],
  [
    'without a deposit that is paid apart',
    { cart: [goods(100), bottle], ...surcharge },
    { returnableDepositMode: 'unpaid' },
    110,
  ],
  ['never below nothing', { cart: [goods(10)], discount: 20 }, {}, 0],
  ['less what the table paid', { cart: [goods(100)], tableId: '7' }, { tablePartialSummary: { paid: 30 } }, 70],
  [
    'as an online order agreed it',
    { cart: [goods(100)], discount: 12 },
    { source: { type: 'online', total: 88 } as LoadedSource },
    88,
  ],
  [
    'by a quote’s lines',
    { cart: [goods(100)], discount: 5 },
    { source: { type: 'quote', total: 88 } as LoadedSource },
    95,
  ],
  [
    'less the pet’s plan, surcharge included',
    { cart: [goods(50, 3, { product_type: 'service' })], ...surcharge, petshopContext: plan },
    { businessProfile: 'petshop' },
    55,
  ],
])('a sale costs %s', (_, draft, more, total) => {
  expect(figures(draft, more).checkoutTotal).toBe(total)
})

test('what stands above the total adds up to it', () => {
  const draft = { cart: [goods(100), bottle], ...surcharge, discount: 15, tableId: '7' }
  const sums = figures(draft, { returnableDepositMode: 'unpaid', tablePartialSummary: { paid: 30 } })
  const signed = wayToTotal(sums, 15).map(([, amount, sign]) => (sign === '− ' ? -amount : amount))
  expect(signed.reduce((sum, amount) => sum + amount, 0)).toBe(sums.checkoutTotal)
})

test('a sale that waits in its tab costs what it costs on the screen', () => {
  const draft = { ...emptySaleDraft(), cart: [goods(100)] }
  const order = { type: 'ticket', total: 88 } as LoadedSource
  expect(totalOfTab({ ...createSaleTab(1), draft }, 'retail')).toBe(100)
  expect(totalOfTab({ ...createSaleTab(1), draft, source: order }, 'retail')).toBe(88)
})

const fifty = { cart: [goods(50)] }
test.each<[string, PaymentRow[], Partial<ReturnType<typeof checkoutFigures>>]>([
  ['cash and change', [paid('cash', 50, 100)], { paymentReady: true, changeDue: 50, missingAmount: 0 }],
  ['too little cash', [paid('cash', 50, 40)], { paymentReady: false, missingAmount: 10 }],
  ['two cents off', [paid('pix', 49.98)], { paymentReady: true, allocationGap: 0.02 }],
  ['three cents off', [paid('pix', 49.97)], { paymentReady: false }],
  [
    'two parts that nobody confirmed',
    [paid('pix', 30), paid('cash', 20)],
    { splitConfirmed: false, paymentReady: false },
  ],
  [
    'a part that is already paid',
    [paid('pix', 30, 30, { externalPaymentId: 'x' }), paid('cash', 20)],
    { confirmedAmount: 30, paymentLocked: true, activeRowIndex: 1 },
  ],
  [
    'a voucher of the customer',
    [
      paid('x', 30, 30, { externalPaymentId: 'x', methodCode: 'customer_credit', creditAuthorizationToken: 't' }),
      paid('cash', 20),
    ],
    { paymentLocked: false, creditApplied: 30, amountToReceive: 20, paymentReady: true },
  ],
])('a payment of %s', (_, paymentRows, expected) => {
  expect(figures(fifty, { paymentRows })).toMatchObject(expected)
})

test('a method takes its discount off what the manual one leaves; an agreed one stays until another is typed', () => {
  const method = { discount_percent: 10, discount_fixed: 1 } as PosPaymentMethod
  const sale = till({ cart: [goods(100)], discount: 12, manualDiscount: 0 })
  expect(saleDiscountFor(sale, method, 20)).toBe(29)
  expect(saleDiscountFor(sale, method, 20, 2)).toBe(20)
  const quote = { ...sale, source: { type: 'quote' } as LoadedSource }
  expect([saleDiscountFor(quote, method, 0), saleDiscountFor(quote, null, 20)]).toEqual([12, 20])
})

test('what a pet’s plan pays, or a table’s guests have paid, is no reason for a discount for paying now', () => {
  const method = { discount_percent: 10 } as PosPaymentMethod
  const bath = goods(50, 2, { product_type: 'service', line_key: 'bath' })
  const home = till({ cart: [bath, goods(60)], petshopContext: plan }, { businessProfile: 'petshop' })
  expect([checkoutFigures(home).petPlanCredit, saleDiscountFor(home, method, 10)]).toEqual([100, 15])
  const table = till({ cart: [goods(100)], tableId: '7' }, { tablePartialSummary: { paid: 30 } })
  expect(saleDiscountFor(table, method, 10)).toBe(10)
})
