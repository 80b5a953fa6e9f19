/*
 * Tables of messages and records pin down which guidance, error text and code come out of them,
 * and when real documents may be issued. The order of the rejection rules is tested through texts
 * that fit more than one of them.
 */
import { expect, test } from 'vitest'
import { fiscalDocumentCStat, fiscalDocumentError, fiscalRequestId, hasFiscalProblem } from './readers'
import { fiscalRejectionMessage } from './rejections'
import { canIssueFiscalInProduction } from './status'

// "656 e Duplicidade" fits two rules and must get the duplicate's guidance, which stands higher.
// 7040 must not be taken for 704, so its timeout decides.
test.each([
  ['', /^Falha fiscal não informada\.$/],
  ['Rejeição: 778 - NCM inexistente [nItem:3]', /^NCM rejeitado pela SEFAZ \(778\) no item 3\./],
  ['O prazo de reenvio expirou. SEFAZ ainda não confirmou', /^O prazo de reenvio/],
  ['656 e Duplicidade de NF-e', /^A SEFAZ confirmou que este número/],
  ['cStat 999', /^Dados fiscais do produto.*Detalhe: cStat 999$/],
  ['Erro 7040: timeout', /^Serviço fiscal ou internet/],
  ['  Certificado A1 vencido ', /^Certificado A1 inválido.*Detalhe: Certificado A1 vencido$/],
  ['Algo novo', /^Algo novo$/],
])('"%s" as somebody can act on it', (said, guidance) => {
  expect(fiscalRejectionMessage(said)).toMatch(guidance)
})

// The pending record loses its text because code 100 and the wording both tell of success, but its
// status alone keeps it a problem.
test.each([
  ['an authorized one', { status: 'autorizada', errorMessage: 'velho' }, { error: '', cStat: '', problem: false }],
  [
    'a pending one that went well',
    { status: 'pending', cStat: 100, xMotivo: 'Autorizado o uso da NF-e' },
    { error: '', cStat: '100', problem: true },
  ],
  [
    'a refused one',
    { status: 'rejected', response: { cStat: '539', xMotivo: 'Duplicidade' } },
    { error: 'Duplicidade', cStat: '539', problem: true },
  ],
  [
    'one with words alone',
    { errorMessage: 'Rejeição: 778 - NCM' },
    { error: 'Rejeição: 778 - NCM', cStat: '778', problem: true },
  ],
])('the reason of %s', (_, record, expected) => {
  expect({
    error: fiscalDocumentError(record),
    cStat: fiscalDocumentCStat(record),
    problem: hasFiscalProblem(record),
  }).toEqual(expected)
})

test('the cloud’s number of an attempt is found in its words', () => {
  // The match ignores case, returns the number as written and ends at the blank.
  expect(fiscalRequestId({ last_error: 'Falhou. Código: QV-20AB-1 fim' })).toBe('QV-20AB-1')
})

const ready = { production: true, config: { productionConfigurationReady: '1', enabled: 1, environment: 'PRODUCTION' } }
// Without a device record the cloud's word is enough; a device in training, or one whose
// environment has a trailing blank, turns it to false. The text 'true' does not replace the
// boolean.
test.each([
  [ready, null, true],
  [ready, { trainingMode: true, environment: 'production' }, false],
  [ready, { environment: 'production ' }, false],
  [{ ...ready, production: 'true' }, null, false],
  [null, null, false],
])('%o with %o issues real documents: %s', (fiscal, device, expected) => {
  expect(canIssueFiscalInProduction(fiscal, device)).toBe(expected)
})
