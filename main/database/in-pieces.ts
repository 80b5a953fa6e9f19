import type { Db } from './connection'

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
