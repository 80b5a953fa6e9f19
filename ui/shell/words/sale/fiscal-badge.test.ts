import { expect, test } from 'vitest'
import { fiscalBadge } from './fiscal-badge'

const nfce = { fiscal_document_type: 'nfce' }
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

test('a note that waits for the money says so, until the sale is cancelled', () => {
  const waits = { fiscal_payment_policy: 'after_payment', fiscal_payment_state: 'waiting_payment' }
  const sale = { ...nfce, ...waits, fiscal_status: 'cancelled', status: 'completed' }
  expect(fiscalBadge(sale).text).toBe('NOTA AO QUITAR')
  expect(fiscalBadge({ ...sale, status: 'cancelled' }).text).toBe('NFC-e cancelada')
})
