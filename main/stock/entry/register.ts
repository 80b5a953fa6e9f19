import { randomUUID } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { stockBulkRequests } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { sha256 } from '../../frame/sha256'
import { state } from '../../frame/state'
import { stockEntryLines } from './lines'
import type { StockEntryLine, StockEntryReceipt } from './types'

type Entry<Result> = {
  /** As they arrived: read and checked here. */
  entries: unknown
  requestId?: unknown
  /** Whose entry it is, where the same lines may arrive for several reasons. */
  context?: string
  /** Puts one line into the stock. Runs inside the transaction of the whole entry. */
  receive(line: StockEntryLine): Result
}

/** Registers goods that arrived once for each request id: all lines or none. Nests in a transaction of the caller. */
export function registerStockEntry<Result>(entry: Entry<Result>): StockEntryReceipt<Result> {
  const lines = stockEntryLines(entry.entries)
  const requestId = entryId(entry.requestId)
  const { context } = entry
  const entries_hash = sha256(JSON.stringify(context ? { context, entries: lines } : lines))
  const { db } = state
  return db
    .transaction(() => {
      const known = statement<RowOf<typeof stockBulkRequests>>(
        db,
        'SELECT * FROM stock_bulk_requests WHERE request_id = ?',
      ).get(requestId)
      if (known) return storedReceipt<Result>(known, entries_hash)
      const created_at = now()
      const receipt: StockEntryReceipt<Result> = {
        ok: true,
        count: lines.length,
        results: lines.map(line => entry.receive(line)),
        requestId,
        deduplicated: false,
      }
      insertRow(db, stockBulkRequests, {
        request_id: requestId,
        operator_id: state.currentOperator?.id ?? null,
        entries_hash,
        status: 'completed',
        result_json: JSON.stringify(receipt),
        created_at,
        completed_at: now(),
      })
      return receipt
    })
    .immediate()
}

function entryId(requestId: unknown): string {
  const id = textOf(requestId)
  if (id && !/^[\w.:-]{12,160}$/.test(id))
    throw new Error('Identificador da entrada inválido. Nenhum estoque foi alterado.')
  return id || randomUUID()
}

function storedReceipt<Result>(known: RowOf<typeof stockBulkRequests>, hash: string): StockEntryReceipt<Result> {
  if (known.entries_hash !== hash)
    throw new Error(
      'Esta entrada já foi enviada com outros dados. Consulte o lançamento antes de criar uma nova entrada.',
    )
  if (known.status !== 'completed')
    throw new Error('Esta entrada ainda está em processamento. Aguarde antes de tentar novamente.')
  return { ...JSON.parse(known.result_json!), deduplicated: true }
}
