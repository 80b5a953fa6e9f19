import { idOf } from '../../../common/fields'
import { sharedRun } from '../../../common/shared-run'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { fiscalGlobalBlock } from '../block'
import { isFiscalIssueUnderWay } from '../locks'
import { deviceFiscalConfiguration } from '../mode/status'
import { activatePaidFiscalRequests497 } from '../settlement/activate'
import { isFiscalConsumptionError } from '../texts'
import type { FiscalQueueRunResult, FiscalRetryRow } from '../types'
import { issueFromQueue } from './attempt'
import { cleanupUnrequestedFiscalQueue, fiscalQueueList } from './list'
import { requeuePendingConfirmations } from './lost-confirmations'
import { fiscalSaleHasExplicitDocument, markFiscalQueueNotRequested } from './queue'

export type RunOptions = {
  /** However many are asked for: a run sends one note, so that the tax office is never flooded. */
  limit?: unknown
  /** Somebody clicked: what isn't due yet, or waits for a correction, is tried too. */
  force?: boolean
  saleId?: unknown
}

const run = sharedRun<FiscalQueueRunResult>()

/** Works on the queue. While a run is under way, whoever asks for another gets that one's result. */
export const processFiscalRetryQueue = (options: RunOptions = {}): Promise<FiscalQueueRunResult> =>
  run.join(() => runFiscalRetryQueue(options))

/** Another company has a queue of its own. */
export const forgetFiscalQueueRun = run.forget

const nothing = { processed: 0, issued: 0, failed: 0, printed: 0, printFailed: 0, cooldownSkipped: 0 }

async function runFiscalRetryQueue({ force = false, saleId }: RunOptions): Promise<FiscalQueueRunResult> {
  try {
    activatePaidFiscalRequests497()
  } catch (error) {
    appendRuntimeLog(`Solicitação fiscal após pagamento permanece salva: ${messageOf(error)}`)
  }
  if (!state.databaseOpen || !getSetting('auth_token'))
    return { ok: false, reason: 'offline_or_unauthenticated', ...nothing, queue: [] }
  const shown = () => fiscalQueueList({ limit: 50 })
  if (deviceFiscalConfiguration().trainingMode)
    return {
      ok: true,
      trainingMode: true,
      pausedProductionQueue: true,
      ...nothing,
      message: 'Fila fiscal de produção preservada enquanto o caixa está em treinamento.',
      queue: shown(),
    }
  const block = fiscalGlobalBlock()
  if (block)
    return {
      ok: true,
      reason: 'fiscal_656_cooldown',
      ...nothing,
      cooldownSkipped: 1,
      nextAttemptAt: block.until,
      queue: shown(),
    }

  cleanupUnrequestedFiscalQueue()
  requeuePendingConfirmations(state.db, now())
  const { row, cooldownSkipped } = nextInTurn(force, idOf(saleId))
  const context = tenantRequestContext()
  const done = row ? await issueFromQueue(row) : {}
  assertTenantRequestContext(context)
  const result = { ok: true, ...nothing, ...done, cooldownSkipped, queue: shown() }
  push('fiscal:queue-updated', result)
  return result
}

/** The sale whose turn it is. One that can't be tried now holds up nobody behind it. */
function nextInTurn(force: boolean, saleId: number): { row?: FiscalRetryRow; cooldownSkipped: number } {
  let cooldownSkipped = 0
  const stamp = now()
  for (const row of statement<FiscalRetryRow>(state.db, waiting).all({ force: force ? 1 : 0, saleId, stamp })) {
    if (isFiscalIssueUnderWay(row.sale_id)) continue
    if (isPaused(row)) cooldownSkipped++
    else if (fiscalSaleHasExplicitDocument(row.sale_id)) return { row, cooldownSkipped }
    else markFiscalQueueNotRequested(row.sale_id)
  }
  return { cooldownSkipped }
}

/** The tax office refused this very note for asking too often, and its time isn't over. */
export const isPaused = ({ last_error, next_attempt_at }: Pick<FiscalRetryRow, 'last_error' | 'next_attempt_at'>) =>
  isFiscalConsumptionError(last_error) && (next_attempt_at ?? '') > now()

/**
 * What is due comes first, in the order in which it became due. Behind it, for a run that somebody asked for, whatever was
 * left alone the longest: a hopeless note takes its turn and then lets the others pass.
 */
const waiting = `SELECT q.*, q.status <> 'waiting_correction' AND COALESCE(q.next_attempt_at, '') <= @stamp AS due
  FROM fiscal_retry_queue q JOIN sales s ON s.id = q.sale_id
  LEFT JOIN fiscal_documents d ON d.id = q.last_document_id
  WHERE q.status IN ('pending', 'retrying', 'waiting_correction') AND q.attempts < q.max_attempts
    AND s.fiscal_requested = 1 AND lower(s.requested_document_type) IN ('nfe', 'nfce')
    AND lower(s.requested_fiscal_environment) = 'production'
    AND lower(COALESCE(d.environment, '')) NOT IN ('homologation', 'homologacao', 'training', 'local')
    AND (due OR @force) AND @saleId IN (0, q.sale_id)
  ORDER BY due DESC,
    iif(due, COALESCE(NULLIF(q.next_attempt_at, ''), q.created_at), COALESCE(q.last_attempt_at, q.created_at)), q.id`
