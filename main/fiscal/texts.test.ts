/*
 * Pins down how failure texts in Portuguese are sorted, and so what the retry queue does with
 * them. The first table runs each text through three predicates in a fixed order. The second test
 * checks the waiting times that follow from the same sorting, and the last one the narrower checks
 * for refusals, mode changes, taken numbers and service documents. The functions are pure, so
 * nothing has to be set up.
 */
import { expect, test } from 'vitest'
import { Failure } from '../frame/failure'
import {
  fiscalErrorIsTransient,
  fiscalRetryDelayMinutes,
  fiscalStatusErrorIsNfseOnly,
  isFiscalConsumptionError,
  isFiscalModeRevisionMismatch,
  isFiscalNumberingConflict,
  isPendingConfirmation,
  isRejectedNote,
} from './texts'

type Meaning = 'consumption' | 'unconfirmed' | 'passing' | 'person'
/**
 * Asks in the same order as fiscalRetryDelayMinutes. The second question must precede the third,
 * because fiscalErrorIsTransient is also true for a pending confirmation and would report it as
 * 'passing'.
 */
const meaningOf = (error: unknown): Meaning => {
  if (isFiscalConsumptionError(error)) return 'consumption'
  if (isPendingConfirmation(error)) return 'unconfirmed'
  return fiscalErrorIsTransient(error) ? 'passing' : 'person'
}

// The 539 row holds both a consulted key and a numbered rejection: the rejection settles the
// matter, so the text is no longer unconfirmed. The Failure row is recognised by its code, since
// its message matches no pattern.
test.each<[unknown, Meaning]>([
  ['Rejeição: 656 - Consumo Indevido', 'consumption'],
  ['<cStat> 656 </cStat>', 'consumption'],
  ['SEFAZ ainda não confirmou a nota em contingência; a mesma chave será consultada.', 'unconfirmed'],
  [new Failure('FISCAL_PENDING_CONFIRMATION', 'Sem resposta.'), 'unconfirmed'],
  ['A mesma chave foi consultada. Rejeição: 539 - Duplicidade', 'person'],
  ['SEFAZ fora do ar', 'passing'],
  ['O Cloud demorou para responder. Tente novamente.', 'passing'],
  ['O Cloud não informou a configuração fiscal.', 'passing'],
  ['HTTP 503', 'passing'],
  ['Rejeição: 778 - NCM inexistente [nItem:1]', 'person'],
  ['', 'person'],
])('%s: %s', (error, meaning) => {
  expect(meaningOf(error)).toBe(meaning)
})

test('waits grow with the attempts, each kind in its own way', () => {
  // Attempt 20 lies beyond both tables and is cut to index 9, or to 5 for the longer waits.
  const waits = (error: string) => [0, 1, 4, 20].map(attempt => fiscalRetryDelayMinutes(attempt, error))
  expect(waits('Consumo indevido')).toEqual([65, 120, 720, 1440])
  expect(waits('pending_confirmation')).toEqual([1, 1, 5, 30])
  // Doubles from five minutes: 5 * 2^4 = 80 at attempt 4, while 5 * 2^9 = 2560 is capped at 360.
  expect(waits('SEFAZ fora do ar')).toEqual([5, 10, 80, 360])
})

test('other words that decide', () => {
  const refusals = ['Rejeição: 778 - NCM', 'denegada: Emitente', 'Rejeição: 539', 'Rejeição: 656', 'Sessão expirada']
  // 539 and 656 are numbered rejections too, but are taken out again: one is a numbering conflict,
  // the other an excess of requests.
  expect(refusals.map(isRejectedNote)).toEqual([true, true, false, false, false])
  expect(isFiscalModeRevisionMismatch(new Error('O Host alterou o modo fiscal. Sincronize o caixa.'))).toBe(true)
  // The message "409" says nothing here; the match comes from the key name in the body, which is
  // searched as JSON.
  expect(isFiscalModeRevisionMismatch(Object.assign(new Error('409'), { body: { fiscal_mode_revision: 3 } }))).toBe(
    true,
  )
  expect(isFiscalNumberingConflict('cStat 539')).toBe(true)
  // 2045 begins with 204, but the word boundary keeps a longer number from counting as that code.
  expect(isFiscalNumberingConflict('Nota 2045')).toBe(false)
  expect(fiscalStatusErrorIsNfseOnly('Informe a inscrição municipal')).toBe(true)
  expect(fiscalStatusErrorIsNfseOnly('Certificado vencido')).toBe(false)
})
