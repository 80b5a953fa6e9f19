import type { Db } from '../../database/connection'
import { createColumnEnsurer } from '../../database/schema/columns'
import { define } from '../../database/schema/define'

/** What is kept of purged records that money was paid for. */
const historySources = [
  'accounts',
  'account_payments',
  'credit_sales',
  'credit_installments',
  'credit_payments',
] as const
type HistorySource = (typeof historySources)[number]

type Column = { name: string; type: string }

const columnsOf = (db: Db, table: string): Column[] =>
  db.prepare<[string], Column>('SELECT name, type FROM pragma_table_info(?)').all(table)

const listed = (columns: readonly Column[]) => columns.map(({ name }) => `"${name}"`).join(', ')

/**
 * Beside each ledger table stands a copy that holds its purged rows, and a view of both for those who count the money
 * that came in: it did, whoever has been forgotten since.
 */
export function installFinanceHistory(db: Db): void {
  db.exec(`CREATE TABLE IF NOT EXISTS entity_purge_tombstones (
    entity TEXT NOT NULL, source_id INTEGER NOT NULL, purged_at TEXT NOT NULL, PRIMARY KEY (entity, source_id))`)
  const ensureColumn = createColumnEnsurer(db)
  for (const source of historySources) {
    const history = `finance_history_${source}`
    db.exec(`CREATE TABLE IF NOT EXISTS ${history} AS SELECT * FROM ${source} WHERE FALSE`)
    define(db, 'UNIQUE INDEX', `${history}_id`, `ON ${history} (id)`)
    const columns = columnsOf(db, source)
    for (const { name, type } of columns) ensureColumn(history, name, type || 'TEXT')
    define(
      db,
      'VIEW',
      `finance_report_${source}`,
      `AS SELECT ${listed(columns)} FROM ${source}
       UNION ALL SELECT ${listed(columns)} FROM ${history} WHERE id NOT IN (SELECT id FROM ${source})`,
    )
  }
  // Whoever counts money asks for these by their entry, once for each entry.
  for (const source of ['account_payments', 'credit_installments'])
    db.exec(`CREATE INDEX IF NOT EXISTS finance_history_${source}_account ON finance_history_${source} (account_id)`)
}

/** Copies rows into the history, each once. */
export function keepInHistory(db: Db, source: HistorySource, ids: string): void {
  const columns = listed(columnsOf(db, source))
  db.prepare(
    `INSERT OR IGNORE INTO finance_history_${source} (${columns})
     SELECT ${columns} FROM ${source} WHERE id IN (SELECT value FROM json_each(?))`,
  ).run(ids)
}
