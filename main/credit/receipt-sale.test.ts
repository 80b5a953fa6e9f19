/*
 * Makes two receipts meet on one sale number, and checks that the second draws again instead of
 * failing.
 */
import crypto from 'node:crypto'
import { syncBuiltinESMExports } from 'node:module'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTill } from '../sale/sale-fixtures'
import { createCreditReceiptSale } from './receipt-sale'

test('two receipts that draw one number in the same moment are both booked', async () => {
  const shop = await openTill()
  // The first receipt takes 0000; the second draws 0000, finds it taken, and goes on to 0001.
  const draws = ['0000', '0000', '0001']
  const drawing = vi.spyOn(crypto, 'randomBytes').mockImplementation(() => Buffer.from(draws.shift()!, 'hex'))
  // The number holds digits of the clock too: unless it stands still, equal draws needn't collide.
  const moment = vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  // Carries the spy over to randomBytes as imported by name.
  syncBuiltinESMExports()
  onTestFinished(async () => {
    drawing.mockRestore()
    moment.mockRestore()
    syncBuiltinESMExports()
    await shop.close()
  })
  const receipt = { customerId: null, sourceSaleId: null, creditSaleId: null, amount: 10, paymentMethod: 'Dinheiro' }
  const paid = { ...receipt, paymentDate: '2026-07-31', approver: { id: null, name: 'Rita', role: '' } }
  const numbers = ['one', 'two'].map(receiptNumber =>
    createCreditReceiptSale({ ...paid, receiptNumber })!.saleNumber.slice(-4),
  )
  expect(numbers).toEqual(['0000', '0001'])
})
