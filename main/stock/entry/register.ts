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
export function registerStockEntry<Result>(_entry: Entry<Result>): StockEntryReceipt<Result> {
  // TODO(stock): goods cannot be received yet.
  throw new Error('A entrada de estoque ainda não está disponível neste caixa.')
}
