import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { installCatalogRevision } from '../caches/catalog-revision'
import type { Db } from '../connection'
import { repairOldRecords } from '../repairs/old-records'
import { schemaSteps } from '../steps'
import { addableDefinition, createColumnEnsurer } from './columns'
import { operationsIndexes, triggers } from './extras'
import { ensureOptionalSaleProduct } from './sale-items'
import { createTable } from './table'
import { tables } from './tables'

/** Brings a database of any age to today's schema. Nothing that exists is touched, so a second run changes nothing. */
export function createSchema(db: Db): void {
  const existing = names(db)
  db.transaction(() => {
    for (const table of tables) if (!existing.has(table.name)) createTable(db, table)
    const ensureColumn = createColumnEnsurer(db)
    for (const { name, columns } of tables)
      for (const [column, definition] of Object.entries(columns))
        ensureColumn(name, column, addableDefinition(definition))
  })()
  ensureOptionalSaleProduct(db)
  db.transaction(() => {
    repairOldRecords(db)
    for (const index of [...tables.flatMap(table => table.indexes), ...operationsIndexes])
      if (!existing.has(nameOf(index))) createIndex(db, index)
    for (const trigger of triggers) if (!existing.has(nameOf(trigger))) db.exec(trigger)
    installCatalogRevision(db)
  })()
  for (const step of schemaSteps) step(db)
}

const names = (db: Db): Set<string> => new Set(db.prepare<[], string>('SELECT name FROM sqlite_master').pluck().all())

const nameOf = (statement: string): string => /IF NOT EXISTS (\w+)/.exec(statement)?.[1] ?? ''

const subjects: Record<string, string> = {
  idx_purchase_invoices_import_code: 'Índices do histórico de notas pendentes',
  idx_product_variants_cloud_sync_key: 'Índice de identidade das variações pendente',
}

/** Old rows may contradict a unique index. The shop opens without it, and the next opening tries again. */
function createIndex(db: Db, index: string): void {
  try {
    db.exec(index)
  } catch (error) {
    if (!(error as { code?: string }).code?.startsWith('SQLITE_CONSTRAINT')) throw error
    const name = nameOf(index)
    if (name === 'idx_table_partial_payments_external_unique')
      db.exec(
        'CREATE INDEX IF NOT EXISTS idx_table_partial_payments_external_lookup ON table_partial_payments (external_payment_id)',
      )
    appendRuntimeLog(`${subjects[name] ?? `Índice ${name} pendente`}: ${messageOf(error)}`)
  }
}
