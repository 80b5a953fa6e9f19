import { randomUUID } from 'node:crypto'
import type { RowOf, Table } from '../../../../main/database/schema/table'
import { insertRow, updateRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'

/**
 * Writes what a form says of a record: over the stored one, or as a new one under the name by which all computers will know
 * it. `born` is what only a new one gets. Answers with the record's id.
 */
export function storeRecord<T extends Table>(
  table: T,
  stored: { id: number; revision: number } | undefined,
  row: Partial<RowOf<T>>,
  born: () => Partial<RowOf<T>> = () => ({}),
): number {
  const stamp = now()
  if (!stored) {
    const signs = { sync_uuid: randomUUID(), created_at: stamp, updated_at: stamp }
    return insertRow(state.db, table, { ...row, ...born(), ...signs })
  }
  updateRow(state.db, table, stored.id, { ...row, revision: stored.revision + 1, updated_at: stamp })
  return stored.id
}
