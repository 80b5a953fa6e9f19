/*
 * Pins down the rules for correcting a payment: which methods are offered, which one is
 * preselected, how the present payment reads, and how much the new method stands for. Small
 * builders make methods and sale details with just the fields these functions read, cast to the
 * full types.
 */
import { expect, test } from 'vitest'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { amountOf, currentPayment, likelyMethod, type Method, offeredMethods } from './change'
import { paymentLabel504 } from './payment-label'

const method = (code: string, kind = code) => ({ code, kind, active: true }) as Method
/**
 * One case for each rule: return credit is left out, store credit needs an open debt, and an
 * inactive method is dropped.
 */
const methods = [
  method('customer_credit', 'custom'),
  method('cash'),
  method('pix'),
  method('credit_store', 'credit'),
  { ...method('old'), active: false },
]
/**
 * The upper-case code shows that methods are compared without regard to case.
 */
const sold = (credit: object | null, ...payments: object[]) =>
  ({ sale: { payment_method: 'CASH' }, credit, payments }) as unknown as SaleDetailAnswer

test.each([
  ['an ordinary sale', null, ['cash', 'pix'], 'Dinheiro'],
  ['a debt', { status: 'open' }, ['cash', 'pix', 'credit_store'], 'Fiado'],
  ['a debt that was corrected to cash', { status: 'cancelled' }, ['cash', 'pix'], 'Dinheiro'],
])('%s: what it can be paid by instead', (_, credit, offered, current) => {
  const details = sold(credit, { method_code: 'cash', amount: 5 }, { method_name: 'Cartão da loja', amount: 3 })
  const found = offeredMethods(details, methods)
  expect(found.map(({ code }) => code)).toEqual(offered)
  // Cash is how the sale was paid, so the next offered method is suggested.
  expect(likelyMethod(details, found)?.code).toBe('pix')
  expect(currentPayment(details)).toEqual({
    method: current,
    parts: ['Dinheiro:\u00a0R$\u00a05,00', 'Cartão\u00a0da\u00a0loja:\u00a0R$\u00a03,00'],
  })
})

const card = { amount: 70, provider: 'mercado_pago', external_payment_id: '13579', status: 'approved' }
const owed = { method_code: 'credit_store', amount: 80, status: 'pending' }
// The confirmed card keeps its 70, leaving 30 of 100. The pending debt is not approved and takes
// nothing off; for other credit the approved 20 does, leaving 80.
test.each([
  ['all of a sale', 'cash', [{ amount: 100, status: 'approved' }], 100],
  ['what no provider confirmed', 'cash', [card, { amount: 30, status: 'approved' }], 30],
  ['a debt with what was paid down', 'cash', [{ amount: 20, status: 'approved' }, owed], 100],
  ['what is owed, by other credit', 'credit', [{ amount: 20, status: 'approved' }, owed], 80],
])('the new method is for %s', (_, kind, payments, amount) => {
  const details = { ...sold(null, ...payments), sale: { total: 100 } } as unknown as SaleDetailAnswer
  expect(amountOf(method(kind), details)).toBe(amount)
})

// Known codes match in any case, unknown text passes through, and blank gets a fallback.
test.each([
  ['PIX_MANUAL', 'PIX'],
  ['Cartão da loja', 'Cartão da loja'],
  ['', 'Não informado'],
])('the method "%s" is called %s', (code, label) => expect(paymentLabel504(code)).toBe(label))
