/*
 * Turns the end of an attempt into the one result shape that callers receive. A success wraps the
 * stored row; a failure combines the friendly text, the document left behind and the queue entry,
 * which decides whether the user must act.
 */
import { formatBusinessDateTime } from '../../frame/clock'
import { fiscalGlobalBlock } from '../block'
import { isFiscalConsumptionError } from '../texts'
import type { FiscalDocumentRow, FiscalIssueOutcome, FiscalQueueRow } from '../types'
import { newestDocumentOfSale } from './documents'
import { friendlyFiscalFailure } from './friendly-failure'

/* How an attempt ended, for whoever asked for it. */

/** The row that a failed attempt left; without one the sale's newest, if it has any. */
export function documentOfFailure(error: unknown, saleId: number): FiscalDocumentRow | null {
  // Anything can be thrown, even null, hence the empty object to read from.
  const { document } = (error ?? {}) as { document?: FiscalDocumentRow }
  return document ?? newestDocumentOfSale(saleId)
}

/**
 * Both print fields start empty; withReceipt fills them if a receipt is wanted.
 */
export const authorizedOutcome = (document: FiscalDocumentRow): FiscalIssueOutcome => ({
  ok: true,
  authorized: true,
  queued: false,
  document,
  printed: null,
  printError: '',
})

type Failed = {
  saleId: number
  documentType: string
  error: unknown
  document: FiscalDocumentRow | null
  /** The sale's entry as it stands after this attempt. */
  queue: FiscalQueueRow | null
}

export function failedOutcome({ saleId, documentType, error, document, queue }: Failed): FiscalIssueOutcome {
  const { title, action, raw } = friendlyFiscalFailure(error, documentType)
  // The block is looked up only for a consumption error; after any other failure, pausedUntil is
  // absent from the outcome.
  const block = isFiscalConsumptionError(raw) ? fiscalGlobalBlock() : null
  const help = block ? `${action} O bloqueio termina em ${formatBusinessDateTime(block.until)}.` : action
  // Only a 'pending' entry is retried without help. With no entry, queued is false and
  // requiresCorrection true.
  const automaticRetry = queue?.status === 'pending'
  return {
    ok: false,
    authorized: false,
    queued: queue !== null,
    queueStatus: queue?.status ?? '',
    automaticRetry,
    ...(block && { pausedUntil: block.until }),
    requiresCorrection: !automaticRetry,
    status: 'waiting_note',
    saleId,
    documentType: documentType || 'nfe',
    message: title,
    error: `${title} ${help}`,
    technicalError: raw,
    help,
    document,
    queue,
    provisionalPrinted: null,
    printError: '',
  }
}
