/*
 * Calls the payment function directly, with an approver obtained from a PIN, and reads the books
 * afterwards. Ana's debt of 120 in three installments is made anew for each test. One test follows
 * a payment and its repeats, the other a table of requests that must be refused without leaving a
 * trace.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { PaymentBatch } from '../../../common/finance/payment'
import { ritaPin, type Shop } from '../../../tests/shop'
import { authorizeAdminPin } from '../../access/authorize'
import { debtBooks } from '../../credit/credit-fixtures'
import { openTill } from '../../sale/sale-fixtures'
import { reader } from '../../sales-history/cancel/cancel-fixtures'
import { payLedgerEntries } from './pay'

let shop: Shop

/** Ana owes 40 from 31 July, 40 a month later and 40 another month later. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  shop.db.exec("INSERT INTO customers (name, created_at, updated_at) VALUES ('Ana', '', '')")
  const debt = { customerId: 1, amount: 120, installments: 3, firstDueDate: '2026-07-31' }
  await shop.invoke('credit:manual-create', { ...debt, pin: ritaPin })
})
afterEach(() => shop.close())

/**
 * The ids are out of order and 1 is there twice on purpose: neither may change who is paid first
 * or count a debt double.
 */
const batch = { ids: [3, 1, 2, 1], requestId: 'baixa-0000001', amount: 60, paymentMethod: 'Dinheiro' }
const pay = (change: Partial<PaymentBatch> = {}) =>
  payLedgerEntries({ ...batch, ...change }, authorizeAdminPin(ritaPin, 'finance_settle'))
const books = () => debtBooks(shop, 1)

test('the oldest is paid first and a part stays open; the same request again pays nothing', () => {
  // The 60 settle entry 1 with 40 and leave 20 for entry 2; entry 3 gets nothing and so has no
  // allocation.
  const paid = pay()
  expect(paid).toMatchObject({
    remaining: 60,
    paymentDate: '2026-07-31',
    allocations: [
      { id: 1, amount: 40, remaining: 0 },
      { id: 2, amount: 20, remaining: 20 },
    ],
  })
  expect(reader(shop).all('SELECT paid_amount AS paid, status FROM credit_installments')).toEqual([
    { paid: 40, status: 'paid' },
    { paid: 20, status: 'open' },
    { paid: 0, status: 'open' },
  ])
  expect(books()).toMatchObject({ drawer: 60, debt: 60, customer: 60, ledger: 60 })
  // The same ids, sorted and without the duplicate, count as the same request, so the stored
  // result comes back.
  expect(pay({ ids: [1, 2, 3] })).toEqual(paid)
  // The note is part of what identifies a payment, so another note under a known request id is a
  // conflict and not a repeat.
  expect(() => pay({ note: 'Outra' })).toThrow('Esta baixa já foi registrada com outros dados.')
  expect(books()).toMatchObject({ drawer: 60, debt: 60 })
})

// Each case spoils one field of an otherwise valid request. 0.004 comes to 0 cents, 120.01 is one
// cent above the debt, and 39.99 is one cent off the balance of entry 3, although the 60 would
// never have reached that entry.
test.each<[string, Partial<PaymentBatch>, string]>([
  ['nothing', { ids: [] }, 'Selecione ao menos uma conta válida.'],
  ['a short request id', { requestId: '1' }, 'Identificação da baixa inválida.'],
  ['less than a cent', { amount: 0.004 }, 'Informe um valor maior que zero.'],
  ['a barcode’s year', { paymentDate: '0055-07-08' }, 'Informe uma data válida, até hoje.'],
  ['the 30th of February', { paymentDate: '2026-02-30' }, 'Informe uma data válida, até hoje.'],
  ['tomorrow', { paymentDate: '2026-08-01' }, 'Informe uma data válida, até hoje.'],
  ['another entry', { ids: [1, 9] }, 'Uma conta foi quitada, cancelada ou removida.'],
  ['more than is owed', { amount: 120.01 }, 'O valor ultrapassa o saldo selecionado.'],
  ['what the operator didn’t see', { expected: { 1: 40, 2: 40, 3: 39.99 } }, 'Os saldos mudaram.'],
])('%s is not paid', (_, change, refusal) => {
  expect(() => pay(change)).toThrow(refusal)
  // A refusal must come before the first write, so the drawer stays at 0 and the debt at 120.
  expect(books()).toMatchObject({ drawer: 0, debt: 120 })
})
