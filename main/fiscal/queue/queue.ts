import { isValidCpfCnpj } from '../../../common/documents'
import { idOf } from '../../../common/fields'
import type { NoteStanding } from '../../../common/fiscal/standing'
import { fiscalRetryQueue } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { isTakenBack, settleSaleStatus } from '../issue/sale-status'
import type { FiscalQueueRow, FiscalRetryRow } from '../types'
import { tellOfQueue } from './news'
import { verdictOn } from './verdict'

/*
 * Each sale that owes its customer a real note has one entry here until the note exists. The entry is written before the
 * first attempt, so that no cut of the power or the line loses a note.
 */

/** Whether the sale itself asks for a real note of goods. Nothing is ever issued on a guess. */
export function fiscalSaleHasExplicitDocument(saleId: number): boolean {
  const sale = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(saleId)
  if (sale?.fiscal_requested !== 1 || sale.requested_fiscal_environment.toLowerCase() !== 'production') return false
  const type = sale.requested_document_type.toLowerCase()
  return type === 'nfce' || (type === 'nfe' && isValidCpfCnpj(sale.customer_document))
}

export const fiscalQueueRow = (saleId: number): FiscalQueueRow | null =>
  statement<FiscalQueueRow>(
    state.db,
    `SELECT q.*, s.number AS sale_number, s.total AS sale_total, s.created_at AS sale_created_at,
       (SELECT access_key FROM fiscal_documents WHERE sale_id = q.sale_id
        AND pdv_note_standing(status) = 'authorized' ORDER BY id DESC LIMIT 1) AS access_key
     FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id WHERE q.sale_id = ?`,
  ).get(saleId) ?? null

type Asked = {
  saleId: number
  documentType?: string
  /** What kept the note away so far, in its own words. */
  error?: unknown
  documentId?: number | null
  /** The note is to be tried whatever the words say. */
  forcePending?: boolean
  /** The error is that of a former attempt. */
  remembered?: boolean
}

/** Notes how a sale's document stands after something happened to it, and tells the screens. */
export const queueFiscalRetry = (asked: Asked): FiscalQueueRow | null =>
  state.databaseOpen && idOf(asked.saleId) ? tellOfQueue(enterFiscalQueue(asked)) : null

/** As above, within a transaction that may still be taken back: it touches nothing but the database. */
export function enterFiscalQueue(asked: Asked): FiscalQueueRow | null {
  const { saleId, documentType, error, documentId, forcePending, remembered } = asked
  if (!fiscalSaleHasExplicitDocument(saleId)) return markFiscalQueueNotRequested(saleId)
  const issued = realNoteOf(saleId, 'authorized')
  if (issued) return settleAsIssued(saleId, issued)
  // It had its note. Another one is nobody's wish but a person's.
  if (realNoteOf(saleId, 'cancelled')) return leaveFiscalQueue(saleId)

  const known = statement<FiscalRetryRow>(state.db, 'SELECT * FROM fiscal_retry_queue WHERE sale_id = ?').get(saleId)
  // Its entry went with the sale while this attempt waited for its turn.
  if (!known && isTakenBack(statusOf(saleId))) return null
  const verdict = verdictOn(error, { attempts: known?.attempts ?? 0, forcePending, remembered })
  const stamp = now()
  const entry = {
    document_type: documentType === 'nfe' ? 'nfe' : 'nfce',
    status: verdict.status,
    next_attempt_at: verdict.nextAttemptAt,
    last_error: verdict.text,
    ...(documentId && { last_document_id: documentId }),
    issued_at: null,
    updated_at: stamp,
  }
  if (known) updateRow(state.db, fiscalRetryQueue, known.id, entry)
  else insertRow(state.db, fiscalRetryQueue, { ...entry, sale_id: saleId, created_at: stamp })
  settleSaleStatus(saleId)
  return fiscalQueueRow(saleId)
}

const statusOf = (saleId: number) =>
  statement<{ status: string }>(state.db, 'SELECT status FROM sales WHERE id = ?').get(saleId)!.status

const realNoteOf = (saleId: number, standing: NoteStanding) =>
  statement<{ id: number }>(
    state.db,
    `SELECT id FROM fiscal_documents WHERE sale_id = ? AND environment = 'production'
       AND lower(document_type) IN ('nfe', 'nfce') AND pdv_note_standing(status) = ?
     ORDER BY id DESC LIMIT 1`,
  ).get(saleId, standing)?.id

export function leaveFiscalQueue(saleId: number): null {
  statement(state.db, 'DELETE FROM fiscal_retry_queue WHERE sale_id = ?').run(saleId)
  return null
}

/** The note exists, whoever asked for it: nobody asks for it again. */
export const markFiscalQueueIssued = (saleId: number, documentId?: number): FiscalQueueRow | null =>
  tellOfQueue(settleAsIssued(saleId, documentId))

function settleAsIssued(saleId: number, documentId?: number): FiscalQueueRow | null {
  statement(
    state.db,
    `UPDATE fiscal_retry_queue SET status = 'issued', next_attempt_at = NULL, last_error = '',
       last_document_id = COALESCE(@documentId, last_document_id), issued_at = @stamp, unanswered_since = NULL, updated_at = @stamp
     WHERE sale_id = @saleId`,
  ).run({ saleId, documentId: documentId ?? null, stamp: now() })
  settleSaleStatus(saleId)
  return fiscalQueueRow(saleId)
}

/** The sale asks for no real note, or no longer. An entry stays as a trace. */
export function markFiscalQueueNotRequested(
  saleId: number,
  note = 'Venda sem solicitação de documento fiscal.',
): FiscalQueueRow | null {
  if (!idOf(saleId)) return null
  statement(
    state.db,
    `UPDATE fiscal_retry_queue SET status = 'not_requested', next_attempt_at = NULL, last_error = ?, updated_at = ?
     WHERE sale_id = ?`,
  ).run(note.slice(0, 4000), now(), saleId)
  return fiscalQueueRow(saleId)
}
