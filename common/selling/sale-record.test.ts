/*
 * Pins how a record's loose fields tell where a sale was made, whether it is paid and whether it
 * only settles a debt.
 */
import { expect, test } from 'vitest'
import { isCreditReceiptRow, isRemoteSale, isSalePaid, saleUuidOf } from './sale-record'

test('a sale that came back to its own register is a local one', () => {
  const sale = { id: 'remote:a1', remote: true }
  expect(isRemoteSale(sale)).toBe(true)
  // The origin mark is checked first and outweighs both `remote` and the prefix of the id.
  expect(isRemoteSale({ ...sale, access: { isOriginDevice: true } })).toBe(false)
  expect(saleUuidOf(sale)).toBe('a1')
  expect(saleUuidOf({ ...sale, access: { saleUuid: 'b2' } })).toBe('b2')
  expect(saleUuidOf({ id: 7 })).toBe('')
})

// A zero total does not pass by 0 >= 0, and collection_status counts only where payment_status is
// empty: 'pending' hides 'paid'.
test.each([
  [{ total: 0, received_total: 0 }, false],
  [{ total: 10, received_total: 10, payment_status: 'pending' }, true],
  [{ total: 10, payment_status: 'pending', collection_status: 'paid' }, false],
  [{ total: 10, payment_status: '', collection_status: 'Paid' }, true],
])('%o is paid: %s', (sale, paid) => expect(isSalePaid(sale)).toBe(paid))

test.each([
  [{ number: 'REC-CAR-18' }, true],
  [{ number: 'REC-IMED-18' }, false],
  [{ number: '18', sale_type: 'debt_payment' }, true],
])('%o is money for a debt: %s', (sale, receipt) => expect(isCreditReceiptRow(sale)).toBe(receipt))
