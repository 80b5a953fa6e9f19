/*
 * Pins down how the rows of a split payment go on adding up to the amount due while one is typed
 * into, added, removed or given another method. Rows are built with rowFor, handed to the function
 * under test together with the total where it needs one, and compared mostly by their amounts.
 */
import { describe, expect, test } from 'vitest'
import type { PaymentRow, PosPaymentMethod } from '../types'
import { addRow, changeRow, removeRow, rowFor, splitInTwo, withMethod } from './allocation'

const method = (id: number, kind: string): PosPaymentMethod => ({
  id,
  kind,
  code: kind,
  name: kind,
  provider: 'manual',
})
const cash = method(1, 'cash')
const pix = method(2, 'pix')
const debit = method(3, 'debit_card')
const credit = method(4, 'credit')
const methods = [cash, debit, pix, credit]

/**
 * The payment id alone sets a confirmed row apart here; the tests expect such a row to keep its
 * amount.
 */
const paid = (row: PaymentRow): PaymentRow => ({ ...row, externalPaymentId: 'pago-1' })
/**
 * A null result becomes undefined, which is how a refused row shows in the expectations.
 */
const amounts = (rows: readonly PaymentRow[] | null) => rows?.map(({ amount }) => amount)
const rowsOf = (...parts: [PosPaymentMethod, number][]) => parts.map(([how, amount]) => rowFor(how, amount))

describe('an amount typed into one row', () => {
  // The last row balances the others: with 30 before it and 45.5 typed, it gets 24.5 of 100.
  // Typing 100 into the first of two rows gives 99.99, and 500 in the last row is cut to the 70
  // that the first leaves.
  test.each([
    ['the last row keeps a cent', rowsOf([pix, 50], [debit, 50]), 0, 100, [99.99, 0.01]],
    ['the last row takes the rest', rowsOf([pix, 30], [debit, 30], [cash, 40]), 1, 45.5, [30, 45.5, 24.5]],
    ['the last row never passes the total', rowsOf([pix, 30], [debit, 70]), 1, 500, [30, 70]],
    ['a minus is nothing', rowsOf([pix, 30], [debit, 70]), 0, -5, [0, 100]],
    ['thirds stay whole cents', rowsOf([pix, 50], [debit, 50]), 0, 33.333, [33.33, 66.67]],
    ['money that came in is not typed away', [rowFor(pix, 60), paid(rowFor(debit, 40))], 0, 99, [60, 40]],
    ['a confirmed row stays', [paid(rowFor(pix, 60)), rowFor(debit, 40)], 0, 10, [60, 40]],
  ])('%s', (_, rows, index, amount, expected) => {
    expect(amounts(changeRow(rows, index, { amount }, 100))).toEqual(expected)
  })

  // Cash of 50 with 50 received follows down to 20. With 100 received, more than was due, the 100
  // stays, since it is what the customer handed over.
  test('cash follows its amount, unless the customer handed over more', () => {
    const exact = rowsOf([pix, 50], [cash, 50])
    expect(changeRow(exact, 0, { amount: 80 }, 100)[1]).toMatchObject({ amount: 20, receivedAmount: 20 })
    const counted = changeRow(exact, 1, { receivedAmount: 100 }, 100)
    expect(changeRow(counted, 0, { amount: 80 }, 100)[1]).toMatchObject({ amount: 20, receivedAmount: 100 })
  })
})

// An odd cent goes to the first part: 0.99 becomes 0.50 and 0.49.
test.each([
  ['an even sum', 100, [50, 50]],
  ['an odd cent', 0.99, [0.5, 0.49]],
  ['one cent', 0.01, [0.01, 0]],
])('%s in two parts, the second by PIX', (_, due, expected) => {
  const rows = splitInTwo(rowFor(cash, due), methods, due)
  expect(amounts(rows)).toEqual(expected)
  // Debit stands before PIX in the list of methods, so this shows that the second part is not
  // simply the next method.
  expect(rows.map(({ methodId }) => methodId)).toEqual([cash.id, pix.id])
})

// With 60 of 100 covered the new row gets 40. With all covered, an open row of 40 gives up 20; if
// that one is confirmed, the 60 before it gives up 30.
test.each([
  ['takes what is not covered', rowsOf([cash, 60]), [60, 40]],
  ['else half of the last open row', [rowFor(cash, 60), rowFor(pix, 40)], [60, 20, 20]],
  ['which may stand before a confirmed one', [rowFor(cash, 60), paid(rowFor(pix, 40))], [30, 40, 30]],
  ['and refuses when nothing is left to give', [paid(rowFor(cash, 100))], undefined],
])('another way of paying %s', (_, rows, expected) => {
  expect(amounts(addRow(rows, debit, 100))).toEqual(expected)
})

test('of two rows none can be removed; of three the last takes what the removed one had', () => {
  const two = rowsOf([cash, 60], [pix, 40])
  // The very same array must come back, not an equal copy.
  expect(removeRow(two, 0, 100)).toBe(two)
  // The removed 30 joins the 10 of the last row.
  expect(amounts(removeRow(rowsOf([cash, 60], [pix, 30], [debit, 10]), 1, 100))).toEqual([60, 40])
})

test('cash that was handed over is forgotten once the customer pays in another way', () => {
  const counted = { ...rowFor(cash, 50), receivedAmount: 100 }
  expect(withMethod(counted, pix)).toMatchObject({ amount: 50, receivedAmount: 50 })
  expect(withMethod(counted, debit)).toMatchObject({ amount: 50, receivedAmount: 50 })
  expect(withMethod(rowFor(pix, 50), cash)).toMatchObject({ amount: 50, receivedAmount: 50 })
  // Choosing cash again is no change of method, so the 100 handed over stays.
  expect(withMethod(counted, cash)).toMatchObject({ amount: 50, receivedAmount: 100 })
})

// A credit card row of 90 in 3 installments falls back to 1 under either method. Store credit has
// nothing received and stays pending, while cash counts as received and approved.
test('store credit is owed, and installments belong to credit cards', () => {
  const card = { ...rowFor(method(5, 'credit_card'), 90), installments: 3 }
  expect(withMethod(card, credit)).toMatchObject({ receivedAmount: 0, installments: 1, status: 'pending' })
  expect(withMethod(card, cash)).toMatchObject({ receivedAmount: 90, installments: 1, status: 'approved' })
})
