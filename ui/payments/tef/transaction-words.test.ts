/*
 * Pins down which words a transaction gets from its status and confirmation, and how its card line
 * is put together from the parts that are known.
 */
import { expect, test } from 'vitest'
import type { TefTransaction } from '../../../main/payments/tef/transactions'
import { cardLine, stateOf } from './transaction-words'

const record = (fields: Partial<TefTransaction>) => fields as TefTransaction

// An open confirmation outranks the status, as the second and third rows show. The last row has a
// status without a label, which comes back unchanged.
test.each([
  ['pending_confirmation', 'not_required', 'Pendente'],
  ['cancelled', 'pending', 'Pendente'],
  ['approved', 'unknown', 'Pendente'],
  ['approved', 'not_required', 'Confirmada'],
  ['declined', 'failed', 'Recusada'],
  ['tempo_esgotado', 'failed', 'tempo_esgotado'],
])('%s with confirmation %s is "%s"', (status, confirmationStatus, text) => {
  expect(stateOf(record({ status, confirmationStatus })).text).toBe(text)
})

// The brand wins over the network name when both are known.
test('a card is named by what is known of it', () => {
  expect(cardLine(record({ cardBrand: 'VISA', networkName: 'REDE', cardLast4: '1111', nsu: '9' }))).toBe(
    'VISA • final 1111 • NSU 9',
  )
  expect(cardLine(record({}))).toBe('TEF')
})
