import fs, { fstatSync, statSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { state } from '../../frame/state'
import { durably } from '../durable'

export const sell = (number: string) =>
  durably(state.db, () =>
    state.db
      .prepare(
        `INSERT INTO sales (number, subtotal, total, payment_method, created_at)
         VALUES (?, 10, 10, 'pix_manual', strftime('%Y-%m-%dT%H:%M:%fZ', '2026-03-04 12:00', ? || ' minutes'))`,
      )
      .run(number, number),
  )
export const saleNumbers = () => state.db.prepare('SELECT number FROM sales ORDER BY id').pluck().all()
export const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => String(from + at))

/** The disk gives what stands before the page, and fails there. */
export function failAt(path: string, page: number): () => void {
  const { readSync } = fs
  const { ino } = statSync(path)
  const bad = (page - 1) * 4096
  fs.readSync = ((file: number, piece: Buffer, offset: number, length: number, at: number) => {
    if (fstatSync(file).ino !== ino || at + length <= bad || at >= bad + 4096)
      return readSync(file, piece, offset, length, at)
    if (at < bad) return readSync(file, piece, offset, bad - at, at)
    throw Object.assign(new Error('EIO: i/o error, read'), { code: 'EIO' })
  }) as typeof readSync
  syncBuiltinESMExports()
  return () => {
    fs.readSync = readSync
    syncBuiltinESMExports()
  }
}
