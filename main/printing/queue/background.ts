import { textOf } from '../../../common/fields'
import { isRecord, parsed } from '../../../common/json'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { messageOf } from '../../frame/failure'
import { forOperator } from '../../frame/operator-message'
import { push } from '../../frame/push'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { isDelivered } from '../delivered'
import type { PrintResult, SaleReceiptPrintJob } from '../types'
import { assertOpenCompany, isOpenCompany, printSaleReceipt } from './queue'

/** The receipts that this run still works on. What a former run left unfinished is not among them. */
const pending = new Map<string, Promise<SaleReceiptPrintJob>>()
let sequence = 0

/**
 * Prints a receipt behind the till and answers at once. The automatic one after a sale is noted with that sale and goes
 * out once, whatever became of it: nobody can tell whether a failed one left paper.
 */
export function enqueueSaleReceiptPrint(
  saleId: number,
  silent = true,
  copies?: number,
  automatic = false,
): SaleReceiptPrintJob {
  const { db } = state
  const known = automatic && automaticReceiptState518(saleId)
  if (known) return { ...known, deduplicated: true }

  const sale = statement<{ number: string }>(db, 'SELECT number FROM sales WHERE id = ?').get(saleId)
  const job = {
    jobId: `print-${Date.now()}-${++sequence}`,
    saleId,
    saleNumber: textOf(sale?.number) || String(saleId),
    printerName: getSetting('printer_name').trim(),
    queuedAt: now(),
    queuePosition: pending.size + 1,
  }
  const queued: SaleReceiptPrintJob = { ok: true, queued: true, background: true, ...job, status: 'queued' }
  const store = (current: SaleReceiptPrintJob) => {
    if (automatic) storeState(db, current)
  }
  const tell = (current: SaleReceiptPrintJob) => {
    if (isOpenCompany(db)) push('printer:background-state', current)
  }

  const print = async (): Promise<PrintResult> => {
    assertOpenCompany(db)
    store({ ...queued, status: 'printing' })
    tell({ ...job, status: 'printing', ok: true })
    const result = await printSaleReceipt(saleId, silent, copies)
    if (!isDelivered(result))
      throw new Error(textOf(result.error) || 'O destino de impressão não confirmou o trabalho.')
    return result
  }

  const run = async (): Promise<SaleReceiptPrintJob> => {
    let ended: SaleReceiptPrintJob
    try {
      const result = await print()
      ended = { ...job, status: 'printed', ok: true, finishedAt: now(), result }
      const printer = result.printerName || job.printerName || 'padrão do Windows'
      appendRuntimeLog(
        `Impressão em segundo plano concluída: venda=${job.saleNumber}; job=${job.jobId}; impressora=${printer}.`,
      )
    } catch (failure) {
      const error =
        messageOf(forOperator('Cupom em segundo plano', failure)).trim() || 'Falha desconhecida na impressão.'
      ended = { ...job, status: 'error', ok: false, finishedAt: now(), error }
      appendRuntimeLog(`Impressão em segundo plano falhou: venda=${job.saleNumber}; job=${job.jobId}; erro=${error}`)
    }
    try {
      store({ ...ended, queued: false })
    } catch (failure) {
      appendRuntimeLog(`Não foi possível registrar a confirmação do cupom: ${messageOf(failure)}`)
    }
    tell(ended)
    return ended
  }

  store(queued)
  // The answer to the sale goes first.
  const finished = new Promise<void>(resolve => setImmediate(resolve)).then(run)
  pending.set(job.jobId, finished)
  finished.finally(() => pending.delete(job.jobId))
  tell({ ...job, status: 'queued', ok: true })
  return queued
}

function storeState(db: Db, current: SaleReceiptPrintJob): void {
  statement(db, 'UPDATE sales SET receipt_auto_print_json = ? WHERE id = ?').run(
    JSON.stringify(current),
    current.saleId,
  )
}

/** How the automatic receipt of a sale ended, or how far it was when the program did. */
function automaticReceiptState518(saleId: number): SaleReceiptPrintJob | null {
  const sql = 'SELECT receipt_auto_print_json AS json FROM sales WHERE id = ?'
  const stored = parsed(statement<{ json: string }>(state.db, sql).get(saleId)?.json)
  return isRecord(stored) && stored.jobId ? (stored as SaleReceiptPrintJob) : null
}

/** The end of a sale's automatic receipt while it is still under way; nothing once it ended, with or without paper. */
export function runningAutomaticReceipt(saleId: number): Promise<SaleReceiptPrintJob> | undefined {
  const stored = automaticReceiptState518(saleId)
  return stored ? pending.get(stored.jobId) : undefined
}

/** What a repeated request learns about the receipt that its sale already had. */
export function automaticReceiptResponse518(saleId: number): {
  receiptPrintHandled?: true
  receiptPrintJob?: SaleReceiptPrintJob
} {
  const receiptPrintJob = automaticReceiptState518(saleId)
  return receiptPrintJob ? { receiptPrintHandled: true, receiptPrintJob } : {}
}
