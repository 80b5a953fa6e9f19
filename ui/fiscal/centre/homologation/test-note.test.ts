/*
 * Follows a fiscal test from the form to the verdict: what holds a note back and which page is
 * named for it, what the payload carries for each action, and how an answer is judged. The
 * functions are called directly with plain records, so no request leaves. The cases about the form
 * spread their changes over one shared base and show only what differs.
 */
import { expect, test } from 'vitest'
import { normalizeFiscalConfigForm } from '../form/config-form'
import { noCertificate } from '../form/page-to-send'
import { fiscalTestProduct } from './product'
import { buildFiscalTestPayload, fiscalTestRefusal } from './request'
import { fiscalTestResult } from './result'

/**
 * Complete enough for a test note, as the row with the emptied NCM shows, so each refusal comes
 * from what its row changes.
 */
const set = { state: 'SP', cscHomologationConfigured: '1', cscIdHomologation: '000001' }

test.each([
  [
    'without the identifier, though real notes are ready',
    { cscIdHomologation: '', cscProductionConfigured: '1' },
    {},
    'nfce',
  ],
  ['with half an NCM', {}, { ncm: '6109' }, 'tax'],
  ['with an emptied NCM and no default', {}, { ncm: '' }, undefined],
  ['with a class of two digits', {}, { ibsCbsClass: '01' }, 'tax'],
])('a test note %s', (_, changes, typed, page) => {
  const form = normalizeFiscalConfigForm({ ...set, ...changes })
  expect(fiscalTestRefusal(form, fiscalTestProduct(form, typed))?.page).toBe(page)
})

test('the note is one without value, whatever the company does; its sum is in cents', () => {
  const form = normalizeFiscalConfigForm({
    ...set,
    environment: 'production',
    crt: '3',
    defaultCst: '20',
    nfceNumber: 7,
  })
  // 1.5 × 3.33 is 4.995, which must come out as 5 for item and payment alike.
  const product = fiscalTestProduct(form, { quantity: 1.5, unitPrice: 3.33, description: 'Pão' })
  const issued = buildFiscalTestPayload('issue_test', form, product, noCertificate)
  expect(issued).toMatchObject({
    environment: 'homologation',
    model: 65,
    config: { environment: 'homologation', enabled: '1', cscId: '000001' },
    item: { cst: '20', csosn: '', total: 5, description: expect.stringContaining('SEM VALOR FISCAL') },
    payment: { amount: 5 },
    testDocument: { number: 7 },
  })
  // The same form and product again: only the note is forced into homologation, while the status
  // question keeps production and the typed description.
  const asked = buildFiscalTestPayload('status', form, product, noCertificate)
  expect(asked).toMatchObject({ environment: 'production', config: { environment: 'production' }, description: 'Pão' })
})

test.each([
  ['status', { ok: true, cStat: '107' }, true],
  ['status', { ok: true, cStat: '107', error: 'Certificado vencido' }, false],
  ['status', { ok: true }, false],
  ['status', { ok: true, connected: true }, true],
  ['issue_test', { ok: true, result: { cStat: 100, xMotivo: 'Autorizado' } }, true],
  ['issue_test', { ok: true, cStat: '245', message: 'CNPJ emitente não cadastrado' }, false],
  ['issue_test', { ok: false }, false],
] as const)('to %s the answer %j counts as passed: %s', (action, answer, ok) => {
  expect(fiscalTestResult(answer, { action, form: {}, status: {} }).ok).toBe(ok)
})

// If 503 were taken for a cStat, sefazReached would turn true as well, since a filled code counts
// as contact.
test('a cloud that is down is no answer of the tax office', () => {
  const answer = { ok: false, error: 'SEFAZ fora do ar', statusCode: 503 }
  const { cStat, sefazReached } = fiscalTestResult(answer, { action: 'status', form: {}, status: {} })
  expect({ cStat, sefazReached }).toEqual({ cStat: '', sefazReached: false })
})
