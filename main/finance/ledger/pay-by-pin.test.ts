/*
 * Pays ledger entries through the shop's channels, as a window would, and compares the books
 * before and after. The base request offers 100 for entries 1, 3 and 5, which together owe 105,
 * and each test changes only what it is about. Covered are the split over several debts, the PIN,
 * repeated requests, bills paid in parts and the limits of a terminal.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { BatchPaymentRequest } from '../../../common/finance/payment'
import { julianaPin, ritaPin, type Shop } from '../../../tests/shop'
import { debtBooks } from '../../credit/credit-fixtures'
import { openDebts } from '../../credit/customer-debt/debt-fixtures'
import { setSettings } from '../../frame/settings'
import { reader } from '../../sales-history/cancel/cancel-fixtures'

let shop: Shop

/** Ana owes four installments of 40 and, as entry 5, a note of 25 that is due with the first two; the shop owes for milk. */
beforeEach(async () => {
  shop = await openDebts()
  // The bill becomes entry 6, with 20 of its 30 still owed.
  shop.db.exec(`INSERT INTO suppliers (name, created_at, updated_at) VALUES ('Laticínios Vale', '', '');
    INSERT INTO accounts (type, description, supplier_id, amount, paid_amount, due_date, status, created_at, updated_at)
    VALUES ('payable', 'Leite', 1, 30, 10, '2026-07-01', 'open', '', '')`)
})
afterEach(() => shop.close())

const request = {
  ids: [1, 3, 5],
  amount: 100,
  requestId: 'baixa-0000001',
  expected: { 1: 40, 3: 40, 5: 25 },
  paymentMethod: 'Dinheiro',
  pin: ritaPin,
}
const pay = (change: Partial<BatchPaymentRequest> = {}) =>
  shop.invoke('finance:batch-payment', { ...request, ...change })
const rows = (sql: string) => reader(shop).all(sql)
const books = () => debtBooks(shop, 1)

test('installments and a loose debt are paid with one sum: ledger, debts, customer and drawer agree', async () => {
  const before = books()
  // The four installments make 160; the loose note of 25 is in the ledger's sum but not among the
  // debts of sales.
  expect(before).toMatchObject({ debt: 160, ledger: 185 })
  const { allocations, remaining } = await pay()
  expect(allocations.map(({ id, amount, remaining, person }) => [id, amount, remaining, person])).toEqual([
    [1, 40, 0, 'Ana'],
    [3, 40, 0, 'Ana'],
    [5, 20, 5, 'Ana'],
  ])
  // 105 was owed and 100 paid, so the 5 left are those of the note, which was last in line.
  expect(remaining).toBe(5)
  // Only what pays for goods that were sold comes into the drawer's sum.
  expect(books()).toMatchObject({ drawer: before.drawer + 80, debt: 80, customer: 85, ledger: 85 })
  // An entry paid in part gets the method of payment but no paid_at, which stays null until
  // nothing is owed.
  expect(
    rows('SELECT status, paid_amount AS paid, paid_at, payment_method AS how FROM accounts WHERE id IN (1, 5)'),
  ).toEqual([
    { status: 'paid', paid: 40, paid_at: '2026-07-31T12:00:00.000Z', how: 'Dinheiro' },
    { status: 'open', paid: 20, paid_at: null, how: 'Dinheiro' },
  ])
  // A window that was opened before still shows what was owed then.
  await expect(pay({ requestId: 'baixa-0000002', ids: [5], amount: 25 })).rejects.toThrow('Os saldos mudaram.')
})

test('a payment needs a PIN each time, and is made once', async () => {
  const before = books()
  await expect(pay({ pin: '0000' })).rejects.toThrow('PIN inválido.')
  // Juliana's PIN is a valid one, but she lacks the permission that the message names.
  await expect(pay({ pin: julianaPin })).rejects.toThrow('“Receber, pagar e baixar contas”')
  expect(books()).toEqual(before)
  const paid = await pay()
  // The balances in the request no longer hold after the first payment. The repeat still succeeds,
  // because a known request id is answered with the stored result before balances are compared.
  expect(await pay()).toEqual(paid)
  // Even that stored answer is not given out without a valid PIN.
  await expect(pay({ pin: '0000' })).rejects.toThrow('PIN inválido.')
  expect(rows('SELECT SUM(amount) AS paid FROM account_payments')).toEqual([{ paid: 100 }])
})

test('a bill is paid in two parts', async () => {
  // No request id is sent, so each call counts as a payment of its own: the 20 owed fall to 15 and
  // then to 0.
  const part = { id: 6, pin: ritaPin, paymentMethod: 'Pix' }
  expect(await shop.invoke('finance:payment', { ...part, amount: 5 })).toMatchObject({
    type: 'payable',
    fullyPaid: false,
    account: { remaining: 15, status: 'open', customer_name: 'Laticínios Vale' },
  })
  expect(await shop.invoke('finance:payment', { ...part, amount: 15 })).toMatchObject({
    fullyPaid: true,
    account: { paid_amount: 30, status: 'paid', paid_at: '2026-07-31T12:00:00.000Z' },
  })
  // A settled entry is refused as no longer owed, before the amount is looked at.
  await expect(shop.invoke('finance:payment', { ...part, amount: 1 })).rejects.toThrow('Uma conta foi quitada')
})

test('to pay and to receive are two payments, and no text is an amount', async () => {
  // Entry 5 is to be received and entry 6 to be paid.
  await expect(pay({ ids: [5, 6], expected: undefined })).rejects.toThrow('Separe contas a pagar')
  await expect(pay({ amount: 'cem' as never })).rejects.toThrow('Valor inválido.')
})

test('a terminal pays its own entries, not the Host’s', async () => {
  // The keys 70 and 71 are the Host's ids; here the entries are 5, the loose note, and 1, an
  // installment.
  setSettings({ device_role: 'terminal', host_master_local_id_map: JSON.stringify({ accounts: { 70: 5, 71: 1 } }) })
  await expect(pay()).rejects.toThrow('Os lançamentos recebidos do Host são gerenciados')
  // The general way of updating a table must refuse too, or a terminal could mark the entry as
  // paid without any payment.
  await expect(shop.invoke('db:update', { table: 'accounts', id: 5, data: { status: 'paid' } })).rejects.toThrow(
    'Os lançamentos recebidos do Host',
  )
  // What this computer gave on credit while it was the Host is the new one's, with every installment.
  for (const id of [1, 2])
    await expect(pay({ ids: [id, 3], amount: 80, expected: undefined })).rejects.toThrow(
      'Os lançamentos recebidos do Host são gerenciados',
    )
  // Entries 3 and 4 belong to another debt, which did not come from the Host. That 3 can be paid
  // here shows that the refusals above were due to 1 and 2.
  expect(await pay({ ids: [3, 4], amount: 80, expected: undefined })).toMatchObject({ remaining: 0 })
})
