import type { Db } from '../../../database/connection'
import { assertTenantRequestContext, tenantRequestContext } from '../../../frame/tenant-context'
import { inTurns, withCheck } from '../../../frame/turns'

/** Work that says with each `yield` where the till may go first. */
export type Work<Result> = Generator<unknown, Result>

const pieceMs = 8

/** Writes many rows in short transactions, so that a sale gets its turn between two of them. */
export function* inPieces<Row>(db: Db, rows: readonly Row[], write: (row: Row) => void): Work<void> {
  let next = 0
  const piece = db.transaction(() => {
    const end = performance.now() + pieceMs
    do write(rows[next++]!)
    while (next < rows.length && performance.now() < end)
  })
  while (next < rows.length) {
    piece.immediate()
    yield
  }
}

let last: Promise<unknown> = Promise.resolve()

/**
 * One copy of the Host's data is taken over at a time, whoever received it: two that lie between each other's turns would
 * mix an older state into a newer one. Another company in between ends it.
 */
export function oneByOne<Result>(begin: () => Work<Result>): Promise<Result> {
  const context = tenantRequestContext()
  const run = last.then(() => forCompany(begin, context))
  last = run.catch(() => {})
  return run
}

/** Long work on the open company's data. */
export const forCompany = <Result>(begin: () => Work<Result>, context = tenantRequestContext()): Promise<Result> =>
  inTurns(withCheck(begin(), () => assertTenantRequestContext(context)))
