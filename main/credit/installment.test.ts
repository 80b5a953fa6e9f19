/*
 * Checks that the amounts, the status and the moment of payment of an installment still agree
 * after it is paid, resized, moved, charged for delay, cancelled or reopened. The first table
 * settles installment 2 by several roads through the program and expects the same end from each.
 * The second calls the writing functions directly on installment 1, after SQL has given it known
 * figures, and compares the whole row. A new shop is opened before each case, so no case sees what
 * another wrote.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ritaPin, type Shop } from '../../tests/shop'
import { takeBack } from '../returns/money/money-fixtures'
import { saleReturnDetail } from '../returns/money/sale-detail'
import { openTill } from '../sale/sale-fixtures'
import { sellOnCredit } from '../sales-history/cancel/cancel-fixtures'
import {
  cancelInstallment,
  chargeDelay,
  moveInstallment,
  payInstallment,
  reopenInstallment,
  resizeInstallment,
} from './installment'

let shop: Shop
/** On 31 July Ana owes 80 in two installments, due on 30 August and 29 September. */
beforeEach(async () => {
  shop = await openTill({ login: ritaPin })
  await sellOnCredit(shop)
})
afterEach(() => shop.close())

/**
 * Raw rows come back as arrays, so expected values must stand in the order of the columns asked
 * for.
 */
const installment = (columns: string, id = 1) =>
  shop.db.prepare(`SELECT ${columns} FROM credit_installments WHERE id = ${id}`).raw().get()

const pin = ritaPin
const method = { paymentMethod: 'Dinheiro' }
const whole = { ids: [2], expected: { 2: 40 }, requestId: 'baixa-0000001', amount: 40 }
/**
 * A function, because the sale whose item it looks up is made in `beforeEach`, after this line has
 * run.
 */
const returned = () => ({ items: [{ saleItemId: saleReturnDetail(1).items[0]!.id!, quantity: 1 }] })

test.each<[road: string, settle: () => Promise<unknown>]>([
  ['received at the counter', () => shop.invoke('credit:receive', { installmentId: 2, pin, ...method })],
  ['paid in the ledger', () => shop.invoke('finance:batch-payment', { ...whole, pin, ...method })],
  ['let off', () => shop.invoke('credit:booklet:admin', { action: 'discount', installmentId: 2, discount: 40, pin })],
  ['taken off for goods that came back', () => takeBack(shop, 1, returned())],
])('an installment that is %s is settled, and says since when', async (_, settle) => {
  await settle()
  expect(installment('status, amount - paid_amount, paid_at', 2)).toEqual([
    'paid',
    0,
    expect.stringMatching(/^2026-07-31T12:00:\d\d\.\d{3}Z$/),
  ])
})

/**
 * Five days after the shop's clock, so a `paid_at` taken from the clock would not match.
 */
const stamp = '2026-08-05T15:00:00.000Z'
const figures = 'amount, principal_amount, interest_amount, late_interest_amount, paid_amount, status, paid_at'
const delay = {
  late_interest_rate: 1,
  late_interest_mode: 'daily',
  late_interest_started_on: '2026-07-30',
  late_interest_units_applied: 5,
}

/** It is of 30 and 10 interest, 4 of them for delay, and 15 of it were paid. */
test.each<[what: string, happens: () => void, unknown[]]>([
  ['a part comes in', () => payInstallment(1, 5, '2026-08-04', stamp), [40, 30, 10, 4, 20, 'open', null]],
  [
    'the rest comes in',
    () => payInstallment(1, 25, '2026-08-04', stamp),
    [40, 30, 10, 4, 40, 'paid', '2026-08-04T12:00:00.000Z'],
  ],
  ['it costs half', () => resizeInstallment(1, { amount: 20 }, stamp), [20, 15, 5, 4, 15, 'open', null]],
  [
    'no interest is left of it',
    () => resizeInstallment(1, { amount: 15, interest_amount: -15 }, stamp),
    [15, 15, 0, 0, 15, 'paid', stamp],
  ],
  ['it fell due on another day', () => moveInstallment(1, '2026-07-30', stamp), [40, 30, 10, 4, 15, 'overdue', null]],
  ['it is late', () => chargeDelay(1, 2, delay, stamp), [42, 30, 12, 6, 15, 'open', null]],
  [
    'it is cancelled, and sized',
    () => {
      // `write` leaves a cancelled status alone, so the new size changes the figures without
      // making it owed again.
      cancelInstallment(1, stamp)
      resizeInstallment(1, { amount: 20 }, stamp)
    },
    [20, 15, 5, 4, 15, 'cancelled', null],
  ],
  [
    'it is taken back from there',
    () => {
      cancelInstallment(1, stamp)
      reopenInstallment(1, 15, stamp)
    },
    [40, 30, 10, 4, 15, 'open', null],
  ],
  [
    'its payments are taken back',
    () => {
      // A moment that ends in Z is kept as it is; a bare day would become noon.
      payInstallment(1, 25, stamp, stamp)
      reopenInstallment(1, 0, stamp)
    },
    [40, 30, 10, 4, 0, 'open', null],
  ],
])('amount, interest and standing agree when %s', (_, happens, expected) => {
  // Of 40 there are 25 still owed, so 5 more leave it open and 25 settle it. Interest is a
  // quarter: at half the amount, 20, it is 5, and the 4 for delay still fit into it.
  shop.db.exec(`UPDATE credit_installments SET principal_amount = 30, interest_amount = 10, late_interest_amount = 4,
    paid_amount = 15 WHERE id = 1`)
  happens()
  expect(installment(figures)).toEqual(expected)
})
