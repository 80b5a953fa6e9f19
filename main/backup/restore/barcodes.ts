/*
 * Takes barcodes over from a copy's file into the open database, records that in the audit and
 * reports the counts as restored rows.
 */
import { applyBarcodeRecovery } from '../../catalog/codes/restore'
import { readSqliteFile } from '../../database/files/sqlite-file'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import type { RestoredRows } from '../records'

/** Fills empty barcodes from the copy, and changes nothing else. */
export function recoverBackupBarcodes(file: string, user: { id?: number | null }, sourceLabel: string): RestoredRows {
  const { db } = state
  // Changes and audit entry share one transaction, so neither stays without the other. It runs
  // while the copy is open for reading.
  const plan = readSqliteFile(file, copy =>
    db.transaction(() => {
      const applied = applyBarcodeRecovery(db, copy)
      audit(user.id, 'backup.barcodes.recovered', { source: sourceLabel, ...applied })
      return applied
    })(),
  )
  const rows = plan.changes.length
  return {
    groups: ['barcodes'],
    rowCount: rows,
    skipped: plan.skipped.length,
    tables: [{ table: 'products.barcode', rows }],
  }
}
