/*
 * Answers what people ask of the queue: to list it, remove entries, retry one sale or start a run.
 * Removal and the single retry both check first and give back the list as it stands afterwards,
 * while a run is handed on to processFiscalRetryQueue. What leaves retryFiscalSale passes through
 * withoutSecrets.
 */
import { isSet } from '../../../common/fields'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { assertSaleLocalManage } from '../../sales-history/access'
import { fiscalGlobalBlock } from '../block'
import { issueFiscalAndPrint } from '../issue/issue-and-print'
import { withoutSecrets } from '../setup/without-secrets'
import type { FiscalDocumentRow, FiscalQueueListRow, FiscalQueueRunResult } from '../types'
import { fiscalQueueList } from './list'
import { fiscalQueueRow } from './queue'
import { isPaused, processFiscalRetryQueue, type RunOptions } from './run'

/* What the fiscal centre asks of the queue. */

export function listFiscalQueue(asked: { limit?: unknown; status?: unknown } = {}): FiscalQueueListRow[] {
  // The default covers undefined alone; a null from the caller is caught here.
  return fiscalQueueList(asked ?? {})
}

/** Takes entries out of the queue. Their sales still ask for a note, and may be asked to issue it by hand. */
export function removeFromFiscalQueue(asked: { ids?: unknown } = {}) {
  const given = Array.isArray(asked?.ids) ? asked.ids : []
  // [3, '3', 'x'] becomes [3], so no entry is handled twice.
  const ids = [...new Set(given.map(Number).filter(Number.isFinite))]
  if (!ids.length) return { ok: true as const, count: 0 }
  // One unanswered note among the ids stops the whole removal before anything is deleted.
  const open = statement<{ number: string }>(state.db, unansweredAmong).get(JSON.stringify(ids))
  if (open)
    throw new Error(
      `A nota da venda ${open.number} foi enviada e ainda não teve resposta: ela pode estar autorizada. Use Tentar novamente antes de retirá-la da fila.`,
    )
  // Deletions and their audit entry stand or fall together.
  state.db.transaction(() => {
    for (const id of ids) statement(state.db, 'DELETE FROM fiscal_retry_queue WHERE id = ?').run(id)
    audit(state.currentOperator?.id, 'fiscal.queue.removed', { ids })
  })()
  return { ok: true as const, count: ids.length, queue: fiscalQueueList({ limit: 500 }) }
}

/**
 * json_each takes the ids as one bound parameter, so the statement's text is the same for any
 * number of them.
 */
const unansweredAmong = `SELECT s.number FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id
  WHERE q.id IN (SELECT value FROM json_each(?)) AND q.unanswered_since IS NOT NULL LIMIT 1`

/**
 * Told apart from Retried by processed: 0 means that nothing was sent, although ok is true.
 */
type CoolDown = { ok: true; processed: 0; issued: 0; reason: 'fiscal_656_cooldown'; nextAttemptAt: string }
type Retried = {
  ok: boolean
  processed: 1
  issued: 0 | 1
  failed: 0 | 1
  printFailed: 0 | 1
  message: string
  technicalError: string
  document: FiscalDocumentRow | null
  queue: FiscalQueueListRow[]
}

/** Sends one sale's note now, for a person who asked for it: that attempt counts in no limit of the queue's own. */
export async function retryFiscalSale(asked: { saleId?: unknown } = {}): Promise<CoolDown | Retried> {
  const { sale } = assertSaleLocalManage(asked?.saleId, 'reemitir o documento fiscal')
  const entry = fiscalQueueRow(sale.id)
  // The pause of the whole shop comes first, then the entry's own. A sale without an entry can be
  // held up by the first alone.
  const pause = fiscalGlobalBlock()?.until ?? (entry && isPaused(entry) ? entry.next_attempt_at : null)
  if (pause) return { ok: true, processed: 0, issued: 0, reason: 'fiscal_656_cooldown', nextAttemptAt: pause }
  const type = sale.requested_document_type.toLowerCase()
  // Whatever is not 'nfe' is sent as 'nfce'.
  const outcome = await issueFiscalAndPrint(sale.id, type === 'nfe' ? type : 'nfce')
  // The list is read after the attempt, so it shows the entry with its new status.
  return withoutSecrets({
    ok: outcome.ok,
    processed: 1,
    issued: outcome.authorized ? 1 : 0,
    failed: outcome.authorized ? 0 : 1,
    printFailed: outcome.printError ? 1 : 0,
    message: outcome.error || outcome.message || '',
    technicalError: outcome.technicalError ?? '',
    document: outcome.document,
    queue: fiscalQueueList({ limit: 500 }),
  })
}

/**
 * Brings force to a plain boolean, whatever form the caller sent it in.
 */
export const retryPendingFiscal = (asked: RunOptions = {}): Promise<FiscalQueueRunResult> =>
  processFiscalRetryQueue({ ...asked, force: isSet(asked?.force) })
