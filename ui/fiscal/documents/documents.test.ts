/*
 * Checks the words, tones and permitted actions that the screens derive from fiscal documents and
 * from sales in the queue, together with the period presets and the accountant's summary. The
 * functions are called directly with small records from two builders, `entry` for queue rows and
 * `document` for documents. Times are passed in, so the results don't hang on the day of the run.
 * Many expectations are exact Portuguese sentences, so rewording one on screen means changing it
 * here.
 */
import { expect, test } from 'vitest'
import { notTriedYet } from '../../../common/fiscal/not-tried-yet'
import type { FiscalQueueRow } from '../../../main/fiscal/types'
import { type Document, guidanceOf, lookOf, possible, reasonOf } from './document'
import { fiscalPeriodPreset, type Period } from './list/filters'
import { adviceOf, errorOf, inPlace, isHeldBack, retryLabelOf, stateOf, toneOf } from './queue/entry'
import { newsOfRetry, newsOfRun } from './queue/use-queue'
import { accountantSummaryText } from './summary'

/**
 * Noon UTC; the times in the pause test lie one hour on either side of it.
 */
const now = Date.parse('2026-03-14T12:00:00Z')
/**
 * The cast hides that only six fields are filled. A queue function that starts reading another
 * field would find undefined here.
 */
const entry = (status: string, last_error = '', next_attempt_at: string | null = null) =>
  ({ status, last_error, next_attempt_at, sale_number: '123', sale_id: 7, document_type: 'nfce' }) as FiscalQueueRow
/**
 * The wording itself carries meaning: a pending row with this sentence gets another state and
 * another retry label than one with a plain error.
 */
const unconfirmed = 'SEFAZ ainda não confirmou a nota; a mesma chave será consultada.'

// Each row gives status, last error, state, tone and retry label. A row that is 'retrying' reads
// "Emitindo" although it still holds a 656 refusal. Once the resend period has run out, the state
// asks for corrected data while the button still offers to consult the same key.
test.each([
  ['issued', '', 'Autorizada', 'success', 'Tentar novamente'],
  ['retrying', 'Rejeição: 656', 'Emitindo', 'warning', 'Tentar novamente'],
  ['waiting_correction', 'Rejeição: 656 - Consumo Indevido', 'Aguardar SEFAZ', 'error', 'Tentar novamente'],
  ['pending', unconfirmed, 'Aguardando confirmação', 'warning', 'Consultar mesma chave'],
  [
    'waiting_correction',
    `${unconfirmed} O prazo de reenvio expirou.`,
    'Corrigir dados',
    'error',
    'Consultar mesma chave',
  ],
  ['pending', 'SEFAZ fora do ar', 'Aguardando nota', 'warning', 'Tentar novamente'],
])('a sale in the queue: %s, "%s" is %s', (status, error, state, tone, retry) => {
  // The `true` says that the pause still lasts; the test of an ended pause passes false.
  const one = entry(status, error)
  expect([stateOf(one, true), toneOf(one), retryLabelOf(one)]).toEqual([state, tone, retry])
})

// Being held back takes both a 656 refusal and a time still to come. The other three cases each
// lack one of these.
test('a note that the tax office had too often is held back until its time, any other is not', () => {
  const later = '2026-03-14T13:00:00Z'
  expect(isHeldBack(entry('waiting_correction', 'Rejeição: 656', later), now)).toBe(true)
  expect(isHeldBack(entry('waiting_correction', 'Rejeição: 656', '2026-03-14T11:00:00Z'), now)).toBe(false)
  expect(isHeldBack(entry('pending', 'SEFAZ fora do ar', later), now)).toBe(false)
  // The digits 656 at the end of a key must not be taken for the refusal code.
  expect(isHeldBack(entry('pending', `${unconfirmed} Chave 3526656`, later), now)).toBe(false)
})

test('once the pause is over nobody is told to wait for it', () => {
  // Both rows carry the same refusal and differ only in status, so the status alone decides which
  // of them is told that the pause has ended.
  const [refused, waiting] = ['waiting_correction', 'pending'].map(status => entry(status, 'Rejeição: 656'))
  expect([stateOf(refused!, false), stateOf(waiting!, false)]).toEqual(['Pausa encerrada', 'Aguardando nota'])
  expect(adviceOf(refused!, true)).toContain('Aguarde o horário indicado')
  expect(adviceOf(refused!, false)).toContain('tente novamente somente esta nota')
  expect(adviceOf(waiting!, false)).toContain('segue automaticamente')
})

test('a note that was never tried has no error to open or to copy', () => {
  // A row can hold a sentence in `last_error` before any attempt was made; `errorOf` must turn
  // that one into an empty text.
  expect(errorOf(entry('pending', notTriedYet.sold))).toBe('')
  expect(errorOf(entry('pending', 'SEFAZ fora do ar'))).toBe('SEFAZ fora do ar')
})

test('no sale changes its place in the queue while somebody works on it', () => {
  // Adds the id by which `inPlace` can match the rows on screen with those just read.
  const of = (id: number, status: string) => ({ ...entry(status), id })
  const shown = [of(1, 'pending'), of(2, 'waiting_correction'), of(3, 'pending'), of(4, 'issued')]
  const read = [of(5, 'pending'), of(2, 'retrying'), of(1, 'issued'), of(4, 'issued')]
  // Rows 1, 2 and 4 keep their places but take the status just read. Row 3 is no longer in the
  // reading, and the new row 5 stands where it was, although the reading had 5 first.
  expect(inPlace(shown, read).map(({ id, status }) => [id, status])).toEqual([
    [1, 'issued'],
    [2, 'retrying'],
    [5, 'pending'],
    [4, 'issued'],
  ])
})

test('only an authorized note is told as good news', () => {
  const tried = { ok: false, processed: 1, issued: 0, failed: 1, message: 'NCM inexistente' }
  // One issued note makes it good news even with `ok` false and `failed` at 1: the count of issued
  // notes decides.
  expect(newsOfRetry({ ...tried, issued: 1 } as never)).toEqual(['Nota autorizada.'])
  expect(newsOfRetry(tried as never)).toEqual(['NCM inexistente', 'warning'])
  // Here `ok` is true, yet nothing was processed and a next time is set, so both functions must
  // warn that nothing was sent. The `as never` casts let such partial results stand in for the
  // full types.
  const pause = { ok: true, processed: 0, issued: 0, nextAttemptAt: '2026-03-14T13:00:00Z' }
  for (const news of [newsOfRetry(pause as never), newsOfRun(pause as never)])
    expect(news).toEqual([expect.stringContaining('Nada foi enviado'), 'warning'])
  expect(newsOfRun({ ok: true, issued: 0, failed: 0 } as never)).toEqual(['Fila fiscal verificada.', 'info'])
})

/**
 * The given fields come last and win, so a row of the table can turn the default 'nfce' into a
 * 'purchase'.
 */
const document = (fields: Document): Document => ({ documentType: 'nfce', number: 5, total: 10, ...fields })
/**
 * Lists the allowed actions in the order in which `possible` returns them. The comparison with the
 * table is sensitive to order, so reordering that object breaks these tests.
 */
const can = (one: Document) =>
  Object.entries(possible(one))
    .filter(([, allowed]) => allowed)
    .map(([name]) => name)

// Some rows guard exceptions. A supplier's note gives its XML and nothing else, a denied note can
// be retried only once opened, and a superseded one allows nothing even though its old error is
// still there. A cancelled note with a key keeps its XML.
test.each<[string, Document, string, string[]]>([
  ['an authorized note', { status: 'authorized', accessKey: '35' }, 'authorized', ['xml', 'return', 'cancel']],
  [
    'a note of a supplier',
    { status: 'authorized', accessKey: '35', documentType: 'purchase', direction: 'incoming' },
    'authorized',
    ['xml'],
  ],
  ['a refused one', { status: 'rejected', errorMessage: 'Rejeição: 778' }, 'error', ['retry', 'retryOpened', 'hide']],
  ['a denied one', { status: 'denied', errorMessage: 'Uso denegado' }, 'error', ['retryOpened', 'hide']],
  ['one that another replaced', { status: 'superseded', errorMessage: 'Rejeição: 778' }, 'superseded', []],
  ['one under way', { status: 'pending' }, 'waiting', ['retry', 'retryOpened']],
  ['a cancelled one', { status: 'cancelled', accessKey: '35' }, 'cancelled', ['xml', 'hide']],
])('%s', (_, fields, look, allowed) => {
  expect([lookOf(document(fields)), can(document(fields))]).toEqual([look, allowed])
})

test('the technical end of a guidance stays out of the list, the product to be put right does not', () => {
  // A raw failure is replaced by a sentence for people, and what follows ' Detalhe: ' is cut off
  // on the way through `guidanceOf`.
  const refused = document({ status: 'error', errorMessage: 'timeout | {"error":"x"}' })
  expect(reasonOf(refused)).toBe('Serviço fiscal ou internet indisponível. A venda fica salva na fila automática.')
  // Matches the pattern for sentences that already name a product, so it comes back unchanged.
  const named = "Produto 'Café': não há NCM válido no produto nem na Tributação padrão."
  expect(guidanceOf(named)).toBe(named)
})

test.each<[Period, string, string]>([
  ['month', '2026-03-01', '2026-03-14'],
  ['previous_month', '2026-02-01', '2026-02-28'],
  ['year', '2026-01-01', '2026-03-14'],
  ['all', '', ''],
])('the period %s', (period, dateFrom, dateTo) => {
  // Months count from zero in this constructor, so 2 is March. The running month and year end on
  // the given day, the previous month on its own last day, and 'all' gives empty texts for no
  // limit.
  expect(fiscalPeriodPreset(period, new Date(2026, 2, 14))).toEqual({ dateFrom, dateTo })
})

test('the summary for the accountant names the company, the period and the first thirty problems', () => {
  // Forty refusals exceed the limit of thirty, and the authorized note beside them must not take a
  // number in the list.
  const refused = Array.from({ length: 40 }, () => document({ status: 'rejected', errorMessage: 'Rejeição: 778' }))
  const text = accountantSummaryText([document({ status: 'authorized', accessKey: '35' }), ...refused], {
    total: 90,
    filters: { dateFrom: '', dateTo: '', type: '', status: '', search: '' },
    config: { tradeName: 'Mercearia da Rita', document: '11222333000181' },
  })
  // Empty dates are told as the whole history, and the 14 digits of the company's number get their
  // punctuation.
  expect(text).toContain('Empresa: Mercearia da Rita\nCNPJ: 11.222.333/0001-81\nPeríodo: todo o histórico')
  expect(text).toContain('Autorizados nesta página: 1')
  // The last line carries number 30, which shows both that problems 31 to 40 are left out and that
  // nothing follows the list, not even a line break.
  expect(text.split('\n').at(-1)).toMatch(/^30\. NFCE 5: cStat 778 — NCM rejeitado/)
})
