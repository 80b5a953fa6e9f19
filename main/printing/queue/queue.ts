import { isWithin } from '../../../common/dates'
import { oneAfterAnother } from '../../../common/one-after-another'
import type { Db } from '../../database/connection'
import { state } from '../../frame/state'
import type { PrintResult } from '../types'
import { executeSaleReceiptPrint, latestFiscalDocument } from './receipt'

/** What is being printed and what just was, of one company: in the next one, the same number is another sale. */
type Prints = {
  running: Map<string, Promise<PrintResult>>
  recent: Map<string, { at: number; result: PrintResult }>
}
const prints = new WeakMap<Db, Prints>()

/** A second request within this time was meant for the paper that is just coming out. */
const sameMs = 4000
const mostRecent = 100
const recentMs = 60_000

/** One printer, one paper at a time. Never fails. */
const inTurn = oneAfterAnother()

export const isOpenCompany = (db: Db): boolean => state.databaseOpen && state.db === db

export function assertOpenCompany(db: Db): void {
  if (!isOpenCompany(db))
    throw new Error('A empresa foi trocada antes do envio do cupom. Volte à empresa da venda para reimprimir.')
}

/** Prints a sale's receipt in its turn. Whoever asks for the same meanwhile gets the same paper. */
export function printSaleReceipt(saleId: number, silent = false, copies?: number): Promise<PrintResult> {
  const { db } = state
  const { running, recent } = printsOf(db)
  const paper = paperOf(saleId)
  const key = `${paper}:${silent}:${copies ?? 'default'}`
  const same = running.get(key)
  if (same) return same
  const last = recent.get(paper)
  if (copies === undefined && last && isWithin(last.at, sameMs))
    return Promise.resolve({ ...last.result, deduplicated: true, saleId })

  const print = inTurn(async () => {
    try {
      assertOpenCompany(db)
      const result = await executeSaleReceiptPrint(saleId, silent, copies)
      remember(recent, paper, result)
      return result
    } finally {
      running.delete(key)
    }
  })
  running.set(key, print)
  return print
}

/** With its note, a sale's receipt is another paper than before: nobody gets the provisional one in its place. */
function paperOf(saleId: number): string {
  const note = latestFiscalDocument(saleId)
  return `${saleId}:${note?.id}:${note?.status}`
}

function printsOf(db: Db): Prints {
  const known = prints.get(db) ?? { running: new Map(), recent: new Map() }
  prints.set(db, known)
  return known
}

function remember(recent: Prints['recent'], paper: string, result: PrintResult): void {
  const at = Date.now()
  recent.set(paper, { at, result })
  if (recent.size <= mostRecent) return
  for (const [old, print] of recent) if (at - print.at > recentMs) recent.delete(old)
}
