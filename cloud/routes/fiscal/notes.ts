/*
 * Plays the tax office for a company's notes: it checks a sale, issues its note and cancels it.
 * Notes live in company.fiscal.notes under environment and sale, and start as 'new' before they
 * are authorized, rejected or left pending. The word in company.fiscal.next steers what happens
 * and is cleared once used. Numbers come from the company's settings, and the access key is worked
 * out from the note's own fields, so that it can be made again.
 */
import { createHash } from 'node:crypto'
import { checkDigit, documentOf } from '../../../common/documents'
import { type CompanyAsk, type CompanyRoutes, now, number, Refusal, record, records, text } from '../../ask'
import type { Company, FiscalNote, Json } from '../../state'

/** The answers that the tax office gives on request, each to the next note alone. */
export const noteWords = ['authorized', 'rejected', 'contingency', 'blocked', 'late', 'down', 'processing'] as const
export type NoteWord = (typeof noteWords)[number]

/** A small tax office: what it authorizes looks real and exists nowhere else. */
export const noteRoutes: CompanyRoutes = {
  'POST /api/fiscal/preflight': ({ company, body }) => {
    // Without an expected revision the check is skipped. Otherwise it must match the mode in force
    // for the computer that made the sale, or the company's mode if that computer is unknown or
    // never chose.
    const expected = body.expectedFiscalModeRevision
    const computer = company.devices.find(one => one.fingerprint === record(body.sale).deviceFingerprint)
    const mode = computer?.fiscalMode ?? company.fiscal.mode
    if (expected !== undefined && number(expected) !== mode.revision)
      throw new Refusal(409, 'O Host alterou o modo fiscal. Sincronize o caixa.')
    const errors = records(body.items).length ? [] : ['A venda não tem itens.']
    return { ok: !errors.length, ready: !errors.length, errors }
  },
  'POST /api/fiscal/issue': ({ company, body }) => {
    const sale = text(record(body.sale).id)
    if (!sale) throw new Refusal(422, 'A venda não foi identificada.')
    return issue(company, sale, body)
  },
  'POST /api/fiscal/test': ({ company, body }) => {
    if (body.action !== 'issue_test')
      return { ok: true, connected: true, cStat: '107', xMotivo: 'Serviço em Operação', message: 'Serviço em Operação' }
    // Counting the notes gives each test a new sale id: with 4 notes it is 'teste-5'. A test takes
    // a number and the waiting word like any other note.
    return issue(company, `teste-${company.fiscal.notes.size + 1}`, { ...body, environment: 'homologation' })
  },
  'POST /api/fiscal/cancel': cancel,
}

/**
 * Reading the word clears it, so it works on one request only.
 */
function takeWord(company: Company): string {
  const { next } = company.fiscal
  company.fiscal.next = ''
  return next
}

/** One note for each sale, however often it is asked for. */
function issue(company: Company, saleId: string, body: Json) {
  const environment = body.environment === 'production' ? 'production' : 'homologation'
  const id = `${environment}:${saleId}`
  const known = company.fiscal.notes.get(id)
  // This comes before takeWord, so asking again for a finished note doesn't use up the word meant
  // for the next one.
  if (known?.status === 'authorized' || known?.status === 'cancelled') return answerOf(known)

  const word = takeWord(company)
  // Refused before newNote runs, so no number is spent.
  if (word === 'blocked') throw new Refusal(422, 'Rejeição: 656 - Consumo Indevido')
  // A rejected or pending note is used again with its number and issue time, so a new try leaves
  // no gap in the numbers.
  const note = known ?? newNote(company, id, saleId, environment, body)
  company.fiscal.notes.set(id, note)
  if (word === 'rejected') {
    // The note is stored as rejected and the answer says ok: false; nothing is thrown, so the note
    // can be found and retried.
    const reason = 'Rejeição: 778 - NCM inexistente [nItem:1]'
    Object.assign(note, { status: 'rejected', cStat: '778', message: reason })
    return { ok: false, status: 'rejected', cStat: '778', xMotivo: reason, error: reason }
  }
  if (word === 'contingency') {
    note.status = 'pending'
    // Emission '9' goes into the key and changes its check digit. The pending status then makes
    // authorize leave this key alone.
    note.accessKey = keyOf(note, '9')
    note.message = 'SEFAZ ainda não confirmou a nota em contingência; a mesma chave será consultada.'
    const { number: noteNumber, series, accessKey, message } = note
    return { ok: true, status: 'pending_confirmation', number: noteNumber, series, accessKey, message }
  }
  // No word, or one not handled above, ends in an authorization.
  authorize(note)
  return answerOf(note)
}

export function authorize(note: FiscalNote): void {
  // A note that waited for its confirmation keeps its key.
  if (note.status !== 'pending') note.accessKey = keyOf(note, '1')
  // Note 7 issued in 2026 gets protocol 135260000000007: '135', the year, then the number in ten
  // digits.
  const year = note.issuedAt.slice(2, 4)
  Object.assign(note, {
    status: 'authorized',
    cStat: '100',
    message: '',
    protocol: `135${year}${String(note.number).padStart(10, '0')}`,
    authorizedAt: now(),
  })
}

function newNote(
  company: Company,
  id: string,
  saleId: string,
  environment: FiscalNote['environment'],
  body: Json,
): FiscalNote {
  const sale = record(body.sale)
  const { config } = company.fiscal
  // The setting holds the next number to use: 41 gives note 41 and leaves 42. Both environments
  // draw on this one counter, and numbers start at 1.
  const next = Math.max(1, number(config.nfceNumber))
  company.fiscal.config = { ...config, nfceNumber: next + 1 }
  return {
    id,
    saleId,
    environment,
    status: 'new',
    number: next,
    series: text(config.nfceSeries) || '1',
    accessKey: '',
    protocol: '',
    cStat: '',
    message: '',
    issuedAt: now(),
    authorizedAt: '',
    total: number(sale.total),
    partyName: text(record(sale.customer).name) || 'Consumidor não identificado',
    issuer: documentOf(record(body.company).document),
  }
}

/**
 * Padding and cutting give fixed widths, 43 digits before the check digit: series '1' becomes
 * '001' and number 41 becomes '000000041'. The same note and emission give the same key.
 */
function keyOf(note: FiscalNote, emission: string): string {
  const code = createHash('sha256').update(note.saleId).digest().readUInt32BE() % 1e8
  const key = [
    '35',
    note.issuedAt.slice(2, 4) + note.issuedAt.slice(5, 7),
    note.issuer.padStart(14, '0').slice(-14),
    '65',
    note.series.padStart(3, '0').slice(-3),
    String(note.number).padStart(9, '0'),
    emission,
    String(code).padStart(8, '0'),
  ].join('')
  return key + checkDigit(key)
}

const consultation = 'https://nfce.exemplo.test'

export const xmlOf = ({ accessKey, protocol }: FiscalNote): string =>
  `<nfeProc><NFe><infNFe Id="NFe${accessKey}"/><infNFeSupl><qrCode><![CDATA[${consultation}/qrcode?p=${accessKey}|2|1|1]]></qrCode><urlChave>${consultation}/consulta</urlChave></infNFeSupl></NFe><protNFe><infProt><nProt>${protocol}</nProt><cStat>100</cStat></infProt></protNFe></nfeProc>`

const answerOf = (note: FiscalNote) => ({
  ok: true,
  status: note.status === 'cancelled' ? 'cancelada' : 'autorizada',
  cStat: '100',
  model: '65',
  environment: note.environment,
  accessKey: note.accessKey,
  protocol: note.protocol,
  number: note.number,
  series: note.series,
  authorizedAt: note.authorizedAt,
  xml: xmlOf(note),
})

const cancellableMs = 30 * 60_000

/**
 * Notes without a key are passed over, or a blank key in the request would match them.
 */
export const noteByKey = (company: Company, accessKey: unknown): FiscalNote | undefined =>
  [...company.fiscal.notes.values()].find(note => note.accessKey && note.accessKey === text(accessKey))

function cancel({ company, body }: CompanyAsk) {
  const note = noteByKey(company, body.accessKey)
  if (!note) throw new Refusal(422, 'Rejeição: 217 - NF-e não consta na base de dados da SEFAZ')
  // Only this word is taken here; another stays for the next note. The note itself doesn't change,
  // so the next request can cancel it.
  if (company.fiscal.next === 'processing') {
    company.fiscal.next = ''
    return { ok: true, status: 'processing', accessKey: note.accessKey }
  }
  // Cancelling twice gives the same answer, even after the time limit has passed.
  if (note.status !== 'cancelled') {
    if (Date.now() - Date.parse(note.authorizedAt) > cancellableMs)
      throw new Refusal(422, 'Rejeição: 501 - Prazo de cancelamento superior ao previsto')
    note.status = 'cancelled'
  }
  // The cancellation's protocol is the note's with its first digit changed: 135260000000007
  // becomes 935260000000007.
  return { ok: true, status: 'cancelada', accessKey: note.accessKey, protocol: `9${note.protocol.slice(1)}` }
}
