/*
 * Pins down how a sale's record is read: whether it belongs to another register, whether it is
 * paid, whether it is money for a debt, and which badge its fiscal note gets. Plain objects with
 * only a few fields go in, so a row shows which field wins over which.
 */
import { expect, test } from 'vitest'
import { fiscalBadge } from './fiscal-badge'
import { isCreditReceiptRow, isRemoteSale, isSalePaid, saleUuidOf } from './sale-record'

test('a sale that came back to its own register is a local one', () => {
  const sale = { id: 'remote:a1', remote: true }
  expect(isRemoteSale(sale)).toBe(true)
  expect(isRemoteSale({ ...sale, access: { isOriginDevice: true } })).toBe(false)
  expect(saleUuidOf(sale)).toBe('a1')
  // An explicit saleUuid wins over the one in the id; a plain number such as 7 holds none and
  // gives an empty string.
  expect(saleUuidOf({ ...sale, access: { saleUuid: 'b2' } })).toBe('b2')
  expect(saleUuidOf({ id: 7 })).toBe('')
})

// A total of 0 does not count as paid. Money that covers the total beats a pending status; without
// an amount received, a filled payment_status beats collection_status.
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

const nfce = { fiscal_document_type: 'nfce' }
/**
 * Builds 44 digits, 20 + 2 + 22, with the model in places 21 and 22. Cut by its first digit the
 * key has 43, and is expected to count for nothing.
 */
const key = (model: string) => `${'3'.repeat(20)}${model}${'1'.repeat(22)}`
test.each([
  [{ ...nfce, fiscal_status: 'autorizada' }, 'success', 'NFC-e autorizada'],
  [{ fiscal_status: 'autorizada' }, 'muted', 'Sem nota fiscal'],
  [{ fiscal_status: 'authorized', fiscal_access_key: key('65') }, 'success', 'NFC-e autorizada'],
  [{ fiscal_status: 'authorized', fiscal_access_key: key('65').slice(1) }, 'muted', 'Sem nota fiscal'],
  [{ ...nfce, fiscal_error: 'Rejeição 778' }, 'danger', 'NFC-e com erro'],
  [{ ...nfce, fiscal_status: 'submitting', fiscal_error: 'timeout' }, 'warning', 'NFC-e a confirmar'],
  [{ fiscal_requested: 1, requested_document_type: 'nfce' }, 'warning', 'NFC-e pendente'],
  [{ fiscal_document_type: 'non_fiscal', fiscal_provider: 'local_training' }, 'muted', 'Treinamento • não fiscal'],
  [{ fiscal_document_type: 'nfse', fiscal_error: 'Sem provedor' }, 'muted', 'NFS-e pendente'],
  [{ id: 'online:3' }, 'muted', 'Pedido online'],
])('the note of %o', (sale, tone, text) => expect(fiscalBadge(sale)).toEqual({ tone, text }))

// Waiting for the money hides even a cancelled note, as long as the sale itself stands.
test('a note that waits for the money says so, until the sale is cancelled', () => {
  const waits = { fiscal_payment_policy: 'after_payment', fiscal_payment_state: 'waiting_payment' }
  const sale = { ...nfce, ...waits, fiscal_status: 'cancelled', status: 'completed' }
  expect(fiscalBadge(sale).text).toBe('NOTA AO QUITAR')
  expect(fiscalBadge({ ...sale, status: 'cancelled' }).text).toBe('NFC-e cancelada')
})
