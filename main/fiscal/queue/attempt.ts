/*
 * Carries one queue entry through a single attempt and turns the outcome into counts for the run.
 * The entry is marked 'retrying' first, then the note is issued under the sale's lock, and success
 * or failure is written to the entry before the outcome goes back. The company is checked again
 * around each wait, because all writes go through the shared state.db.
 */
import { fiscalRetryQueue } from '../../database/schema/sales'
import { updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { issueFiscalDocument } from '../issue/issue'
import { withReceipt } from '../issue/issue-and-print'
import { authorizedOutcome, documentOfFailure, failedOutcome } from '../issue/outcome'
import { settleSaleStatus } from '../issue/sale-status'
import { hasOnlyToWait } from '../issue/waits'
import { withFiscalIssueLock } from '../locks'
import type { FiscalIssueOutcome, FiscalRetryRow } from '../types'
import { fiscalQueueRow, markFiscalQueueIssued } from './queue'
import { verdictOn } from './verdict'

/** One attempt of the queue's own at a sale's note. Whoever asks for the same note meanwhile gets its outcome too. */
export async function issueFromQueue(row: FiscalRetryRow) {
  const { sale_id: saleId } = row
  const context = tenantRequestContext()
  const stamp = now()
  const attempts = row.attempts + 1
  // Written before the lock and the sending, so an attempt that is cut off still counts and leaves
  // 'retrying' behind.
  updateRow(state.db, fiscalRetryQueue, row.id, {
    status: 'retrying',
    attempts,
    last_attempt_at: stamp,
    updated_at: stamp,
  })
  const outcome = await withFiscalIssueLock(
    saleId,
    () => {
      // Its turn may come after a change of company.
      assertTenantRequestContext(context)
      // The row in hand still holds the old count. With 19 of 20 passed on, keepFailure would not
      // see that this is the last attempt.
      return attempt({ ...row, attempts })
    },
    result => {
      assertTenantRequestContext(context)
      return result.authorized ? withReceipt(result, saleId) : result
    },
  )
  if (!outcome.authorized) return { processed: 1, failed: 1 }
  if (outcome.printError)
    appendRuntimeLog(
      `Nota fiscal autorizada na fila, mas a impressão escolhida da venda ${saleId} falhou: ${outcome.printError}`,
    )
  // Neither field set means that no receipt was wanted, and both print counts stay 0.
  const wanted = Boolean(outcome.printed || outcome.printError)
  return {
    processed: 1,
    issued: 1,
    printed: wanted && !outcome.printError ? 1 : 0,
    printFailed: outcome.printError ? 1 : 0,
  }
}

async function attempt(row: FiscalRetryRow): Promise<FiscalIssueOutcome> {
  const { sale_id: saleId, document_type: documentType } = row
  const context = tenantRequestContext()
  try {
    const document = await issueFiscalDocument(saleId, documentType, { fromQueue: true })
    // One that was there before is no news to the documents, only to the queue.
    if (fiscalQueueRow(saleId)?.status !== 'issued') markFiscalQueueIssued(saleId, document.id)
    return authorizedOutcome(document)
  } catch (error) {
    // Must come before keepFailure: after a change of company this throws, and nothing is written
    // to the other database.
    assertTenantRequestContext(context)
    const document = documentOfFailure(error, saleId)
    keepFailure(row, error, document?.id)
    return failedOutcome({ saleId, documentType, error, document, queue: fiscalQueueRow(saleId) })
  }
}

function keepFailure(row: FiscalRetryRow, error: unknown, documentId?: number): void {
  const most = row.max_attempts || 20
  const { status, nextAttemptAt, text } = verdictOn(error, { attempts: row.attempts, last: row.attempts >= most })
  // A failure that has only to wait at 20 of 20 is stored as 19, while 7 stays 7.
  updateRow(state.db, fiscalRetryQueue, row.id, {
    status,
    next_attempt_at: nextAttemptAt,
    last_error: text,
    updated_at: now(),
    ...(documentId && { last_document_id: documentId }),
    // A note that nobody has refused never runs out of attempts.
    ...(hasOnlyToWait(error) && { attempts: Math.min(row.attempts, most - 1) }),
  })
  settleSaleStatus(row.sale_id)
}
