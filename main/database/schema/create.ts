import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import type { Db } from '../connection'
import { addableDefinition, createColumnEnsurer } from './columns'
import { define } from './define'
import { operationsIndexes, triggers } from './indexes-and-triggers'
import { createTable } from './table'
import { tables } from './tables'

/** Brings a database of any age to today's tables. Nothing that exists is touched, so a second run changes nothing. */
export function createTables(db: Db): void {
  const existing = names(db)
  for (const table of tables) if (!existing.has(table.name)) createTable(db, table)
  const ensureColumn = createColumnEnsurer(db)
  for (const { name, columns } of tables)
    for (const [column, definition] of Object.entries(columns))
      ensureColumn(name, column, addableDefinition(definition))
}

/** After the repairs: old rows may have to make room for a unique index first. */
export function createIndexes(db: Db): void {
  const existing = names(db)
  for (const index of [...tables.flatMap(table => table.indexes), ...operationsIndexes]) {
    const [, unique, name = '', body = ''] = /^CREATE (UNIQUE )?INDEX (?:IF NOT EXISTS )?(\w+) (.*)$/s.exec(index) ?? []
    if (unique) createUniqueIndex(db, name, body)
    else if (!existing.has(name)) db.exec(index)
  }
  for (const [name, body] of Object.entries(triggers)) define(db, 'TRIGGER', name, body)
}

const names = (db: Db): Set<string> => new Set(db.prepare<[], string>('SELECT name FROM sqlite_master').pluck().all())

const subjects: Record<string, string> = {
  idx_purchase_invoices_import_code: 'Índices do histórico de notas pendentes',
  idx_product_variants_cloud_sync_key: 'Índice de identidade das variações pendente',
}

/** Old rows may contradict a unique index. The shop opens without it, and the next opening tries again. */
function createUniqueIndex(db: Db, name: string, body: string): void {
  try {
    // Where a stricter one is refused, the former one stays.
    db.transaction(define)(db, 'UNIQUE INDEX', name, body)
  } catch (error) {
    if (!(error as { code?: string }).code?.startsWith('SQLITE_CONSTRAINT')) throw error
    if (name === 'idx_table_partial_payments_external_unique')
      db.exec(
        'CREATE INDEX IF NOT EXISTS idx_table_partial_payments_external_lookup ON table_partial_payments (external_payment_id)',
      )
    appendRuntimeLog(`${subjects[name] ?? `Índice ${name} pendente`}: ${messageOf(error)}`)
  }
}
