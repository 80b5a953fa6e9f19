/*
 * Checks the row arithmetic of credit without a till: rows go in as plain values and come out as
 * texts such as "pix 50". Nearly all cases share a sale of 100, so the expected amounts of a list
 * add up to that. The last test covers the sources, where the sale's own reservation has to be
 * told from those of others.
 */
import { expect, test } from 'vitest'
import { rowFor } from '../../pos/payments/allocation'
import type { PaymentRow, PosPaymentMethod } from '../../pos/types'
import { reservedElsewhere, usableOf, withCredit, withoutCredit } from './rows'

const method = (id: number, kind: string, code = kind): PosPaymentMethod => ({
  id,
  kind,
  code,
  name: kind,
  provider: 'manual',
})
const cash = method(1, 'cash')
const pix = method(2, 'pix')
const debit = method(3, 'debit_card')
/**
 * Cash is not the first method, which shows that it is found by its kind and not by its place.
 */
const methods = [debit, cash, pix, method(4, 'custom', 'customer_credit')]
const paid = (row: PaymentRow): PaymentRow => ({ ...row, externalPaymentId: 'pago-1' })
/**
 * Without a type on the voucher and with byCode set, the row gets the mode "code".
 */
const voucher = (amount: number) => ({
  token: '0123456789abcdef',
  amount,
  voucher: { id: 7 } as never,
  customerId: 0,
  byCode: true,
})
const shortly = (rows: readonly PaymentRow[]) => rows.map(({ methodCode, amount }) => `${methodCode} ${amount}`)

test.each([
  [
    'the rest stays with the first open way',
    [rowFor(pix, 60), rowFor(debit, 40)],
    50,
    ['customer_credit 50', 'pix 50'],
  ],
  ['all of it', [rowFor(pix, 100)], 100, ['customer_credit 100']],
  [
    'money that came in stays',
    [paid(rowFor(pix, 30)), rowFor(debit, 70)],
    50,
    ['pix 30', 'customer_credit 50', 'debit_card 20'],
  ],
  ['a rest without a way is paid in cash', [paid(rowFor(pix, 30))], 50, ['pix 30', 'customer_credit 50', 'cash 20']],
  [
    'other credit takes the place of the first',
    withCredit([rowFor(pix, 100)], voucher(40), 100, methods),
    90,
    ['customer_credit 90', 'pix 10'],
  ],
])('credit for a sale of 100: %s', (_, rows, amount, expected) => {
  // Credit already in the rows does not count as received. With 40 applied before, 90 is therefore
  // taken from the full 100 and leaves 10.
  expect(shortly(withCredit(rows, voucher(amount), 100, methods))).toEqual(expected)
})

test.each([
  ['the first open row', [rowFor(pix, 100)], 40, ['pix 100']],
  ['cash, where all else came in', [paid(rowFor(pix, 60))], 40, ['pix 60', 'cash 40']],
])('taken off again, its part goes to %s', (_, rows, amount, expected) => {
  // Applied and taken off in one go: 100 - 40 leaves pix 60, which grows back to 100.
  expect(shortly(withoutCredit(withCredit(rows, voucher(amount), 100, methods), methods))).toEqual(expected)
})

test('what is reserved for this very sale can still be used for it', () => {
  const [row] = withCredit([rowFor(pix, 100)], voucher(30), 100, methods)
  const source = { id: 7, available: 0, reserved: 30 } as never
  // Own reservation: 0 + min(30, 30) = 30. Without the row the same 30 belongs to somebody else.
  expect([usableOf(source, row), usableOf(source, undefined)]).toEqual([30, 0])
  expect([reservedElsewhere([source], row), reservedElsewhere([source], undefined)]).toEqual([0, 30])
})
