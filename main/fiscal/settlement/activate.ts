import { isValidCpfCnpj } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { notTriedYet } from '../../../common/fiscal/not-tried-yet'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import type { SaleRow } from '../../sale/store/store-sale'
import { saleOriginIsCurrentDevice } from '../../sales-history/access'
import { deviceFiscalConfiguration } from '../mode/status'
import { queueFiscalRetry } from '../queue/queue'
import { isFullyPaid } from './fully-paid'
import { obstacleOf, type Settled } from './obstacles'

/*
 * A sale on store credit may have asked for its note once it is paid. The wish stands on the sale itself; here it becomes
 * a request, on the computer that made the sale and nowhere else.
 */

type Unwritten = { state: 'not_waiting' | 'origin_device_required' | 'waiting_payment' }
export type SettlementResult = Unwritten | { saleId: number; state: Settled['state']; detail: string }

type Tools = {
  queue: typeof queueFiscalRetry
  now: () => string
  isLocal: (sale: SaleRow) => boolean
  isValidDocument: (document: unknown) => boolean
}

/** Asks for the note of one sale that is paid now, or says for good why it gets none. */
export const activate = (db: Db, saleId: number, tools: Tools): SettlementResult =>
  db.transaction((): SettlementResult => {
    const sale = statement<SaleRow>(db, 'SELECT * FROM sales WHERE id = ?').get(saleId)
    if (sale?.fiscal_payment_policy !== 'after_payment' || sale.fiscal_payment_state !== 'waiting_payment')
      return { state: 'not_waiting' }
    if (!tools.isLocal(sale)) return { state: 'origin_device_required' }
    const finish = ({ state, detail = '' }: Settled): SettlementResult => {
      statement(
        db,
        'UPDATE sales SET fiscal_payment_state = ?, fiscal_payment_error = ?, updated_at = ?, synced_at = NULL WHERE id = ?',
      ).run(state, detail, tools.now(), saleId)
      return { saleId, state, detail }
    }
    const flaw = obstacleOf.sale(sale, tools.isValidDocument)
    if (flaw) return finish(flaw)
    if (!isFullyPaid(db, sale)) return { state: 'waiting_payment' }
    const obstacle = obstacleOf.request(db, sale)
    if (obstacle) return finish(obstacle)
    request(db, sale, tools)
    return finish({ state: 'queued' })
  })()

function request(db: Db, sale: SaleRow, tools: Tools): void {
  const documentType = textOf(sale.fiscal_payment_document_type).toLowerCase()
  const known = statement(db, 'SELECT 1 FROM fiscal_retry_queue WHERE sale_id = ?').get(sale.id)
  statement(
    db,
    `UPDATE sales SET fiscal_requested = 1, requested_document_type = ?, requested_fiscal_environment = 'production',
       synced_at = NULL WHERE id = ?`,
  ).run(documentType, sale.id)
  const entry = tools.queue({ saleId: sale.id, documentType, error: notTriedYet.paid, forcePending: true })
  if (!entry || !['pending', 'retrying', 'waiting_correction', 'issued'].includes(entry.status))
    throw new Error('A fila fiscal não confirmou o agendamento após a quitação.')
  // Nothing was tried yet, so nothing has to wait.
  if (!known) statement(db, 'UPDATE fiscal_retry_queue SET next_attempt_at = ? WHERE id = ?').run(tools.now(), entry.id)
}

/** A pass over the sales that may be paid by now. Those that still wait, and those that fail, hold up nobody. */
export function drain(db: Db, tools: Tools, most = 50): SettlementResult[] {
  const results: SettlementResult[] = []
  let written = 0
  for (const { id } of statement<{ id: number }>(db, candidates).all()) {
    if (written === most) break
    try {
      const result = activate(db, id, tools)
      results.push(result)
      if ('saleId' in result) written++
    } catch (error) {
      appendRuntimeLog(`Solicitação fiscal da venda ${id} após pagamento permanece salva: ${messageOf(error)}`)
    }
  }
  return results
}

const candidates = `SELECT id FROM sales WHERE fiscal_payment_policy = 'after_payment'
  AND fiscal_payment_state = 'waiting_payment'
  AND (payment_status = 'approved' OR status IN ('cancelled', 'canceled', 'cancelada', 'cancelado', 'refund_pending', 'refunded'))
  ORDER BY id`

/** A pass on the open company. While this computer practises, the wishes wait. */
export function activatePaidFiscalRequests497(): SettlementResult[] {
  if (!state.databaseOpen) return []
  const { trainingMode, environment } = deviceFiscalConfiguration()
  if (trainingMode || environment !== 'production') return []
  return drain(state.db, {
    queue: queueFiscalRetry,
    now,
    isLocal: saleOriginIsCurrentDevice,
    isValidDocument: isValidCpfCnpj,
  })
}
