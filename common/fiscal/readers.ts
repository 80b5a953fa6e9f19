import { type Fields, textOf } from '../fields'
import { recordOf } from '../json'
import { noteStanding } from './standing'

/*
 * Fiscal documents come from the cloud's search, from the detail of one, and from the queue of this computer, each with
 * names of its own. The screens read every record through these; what is missing is empty.
 */

/** One fiscal document, whoever delivered it. */
export type FiscalDocumentSummary = Fields

/** Any value as a text that can be read: what is no text is written out. */
export function readableText(value: unknown): string {
  if (value === undefined || value === null) return ''
  if (typeof value === 'string') return value.trim()
  try {
    return JSON.stringify(value, null, 2) ?? String(value)
  } catch {
    return String(value)
  }
}

const first = (record: Fields, ...names: string[]): string =>
  names.map(name => readableText(record[name])).find(Boolean) ?? ''

/** A field of the tax office's own answer, which some records carry inside them. */
const answered = (record: Fields, name: string): unknown => recordOf(record.response)[name]

export const documentTypeOf = (record: Fields): string =>
  first(record, 'documentType', 'document_type').toLowerCase() || (textOf(record.model) === '55' ? 'nfe' : 'nfce')
export const statusOf = (record: Fields): string =>
  first(record, 'status', 'documentStatus', 'document_status').toLowerCase()
export const accessKeyOf = (record: Fields): string => first(record, 'accessKey', 'access_key')
export const issueDateOf = (record: Fields): string =>
  first(record, 'issueDate', 'issue_date', 'createdAt', 'created_at')
export const partyNameOf = (record: Fields): string =>
  first(record, 'partyName', 'party_name', 'customerName', 'customer_name', 'issuerName', 'issuer_name') ||
  'Consumidor não identificado'
export const partyDocumentOf = (record: Fields): string =>
  first(
    record,
    ...['partyDocument', 'party_document', 'customerDocument', 'customer_document'],
    ...['issuerDocument', 'issuer_document'],
  )

const standingOf = (record: Fields) => noteStanding(statusOf(record))
export const isAuthorizedDocument = (record: Fields): boolean => standingOf(record) === 'authorized'
export const isCancelledDocument = (record: Fields): boolean => standingOf(record) === 'cancelled'
export const isRemovableDocument = (record: Fields): boolean => ['cancelled', 'refused'].includes(standingOf(record))

/** Documents that go on only when somebody looks after them, or at least may need it. */
const unfinished = ['pending', 'retrying', 'waiting', 'waiting_correction']
export const hasFiscalProblem = (record: Fields): boolean =>
  !isAuthorizedDocument(record) &&
  !isCancelledDocument(record) &&
  (fiscalDocumentError(record) !== '' || standingOf(record) === 'refused' || unfinished.includes(statusOf(record)))

const errorNames = ['errorMessage', 'error_message', 'lastError', 'last_error']

/** The tax office's code for what it answered. */
export function fiscalDocumentCStat(record: Fields): string {
  const codes = [
    ...[record.cStat, record.cstat, answered(record, 'cStat'), answered(record, 'cstat')],
    ...[record.statusCode, record.status_code, record.errorCode, record.error_code, answered(record, 'statusCode')],
  ]
  const code = codes.map(textOf).find(text => /^\d{3,4}$/.test(text))
  if (code) return code
  const said =
    first(record, ...errorNames) ||
    readableText(answered(record, 'xMotivo')) ||
    readableText(answered(record, 'message'))
  return /(?:cstat|rejei[çc][ãa]o)\s*[:=#-]?\s*(\d{3,4})/i.exec(said)?.[1] ?? ''
}

/** Under which number the cloud knows the attempt. */
export function fiscalRequestId(record: Fields): string {
  const given = ['requestId', 'request_id']
  const own = first(record, ...given) || given.map(name => textOf(answered(record, name))).find(Boolean)
  if (own) return own
  const said = first(record, ...errorNames) || readableText(answered(record, 'message'))
  return /(?:request\s*id|c[óo]digo)\s*[:=#-]?\s*(qv-[a-z0-9-]+)/i.exec(said)?.[1] ?? ''
}

const successCodes = new Set('100 101 102 103 104 105 107 135 136 150 151'.split(' '))
const successWords =
  /autorizad|lote (?:recebido|processado|em processamento)|servi[cç]o em opera[cç][aã]o|evento registrado|cancelamento homologado|consulta conclu[ií]da|processado com sucesso/i
const successStart = /^(?:ok|sucesso|consulta conclu[ií]da|documento autorizado|autorizado o uso)/i

/** Why a document is not there; an authorized or cancelled one has no reason, whatever its record still says. */
export function fiscalDocumentError(record: Fields): string {
  if (isAuthorizedDocument(record) || isCancelledDocument(record)) return ''
  const succeeded = successCodes.has(fiscalDocumentCStat(record))
  const texts = [
    ...errorNames.map(name => record[name]),
    ...[answered(record, 'error'), answered(record, 'technicalError'), record.technicalError, record.technical_error],
    ...[record.xMotivo, record.x_motivo, answered(record, 'xMotivo'), answered(record, 'x_motivo')],
    answered(record, 'message'),
  ]
  return (
    texts.map(readableText).find(text => text && !(succeeded && successWords.test(text)) && !successStart.test(text)) ??
    ''
  )
}
