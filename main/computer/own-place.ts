import type { Table } from '../database/schema/table'
import { statement } from '../database/statements'
import { lastId } from '../database/write-row'
import { deviceFingerprint } from '../frame/settings'
import { sha256 } from '../frame/sha256'
import { state } from '../frame/state'
import { deviceRoleState } from './role'

/** Beyond what a Host reaches, and with as many figures on every computer: people read these numbers aloud. */
const [first, places] = [1_000_000, 9_000_000]

/**
 * Repairs and quotes stay where they were written, and each computer counts its own: two devices on one shelf would bear one
 * number. A terminal goes on at a place of its own; what it has given before stays.
 */
export function beginAtOwnPlace(table: Table): void {
  if (deviceRoleState().role !== 'terminal') return
  const { db } = state
  const place = first + (Number.parseInt(sha256(deviceFingerprint()).slice(0, 8), 16) % places)
  if (lastId(db, table) >= place) return
  db.transaction(() => {
    statement(db, 'DELETE FROM sqlite_sequence WHERE name = ?').run(table.name)
    statement(db, 'INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)').run(table.name, place)
  })()
}
