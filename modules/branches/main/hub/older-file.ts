import type { Db } from '../../../../main/database/connection'
import { addableDefinition } from '../../../../main/database/schema/columns'
import type { Table } from '../../../../main/database/schema/table'
import { tables } from '../../../../main/database/schema/tables'
import { statement } from '../../../../main/database/statements'

/** All that is read of another company. */
const tablesRead = new Set([
  'products',
  'product_variants',
  'customers',
  'suppliers',
  'accounts',
  'account_payments',
  'credit_sales',
  'credit_installments',
  'autoparts_product_relations',
  'gas_orders522',
  'gas_order_items522',
  'gas_stock_reservations524',
  'branch_events514',
  'branch_maps514',
])

type Column = { owner: string; name: string }

/**
 * A company that nobody has opened since the program was updated has the tables of an older one. Whatever they lack reads
 * as an opening would make it: empty. That holds for this connection alone; the file stays as it is.
 */
export function completeOlderFile(db: Db): void {
  const there = new Map<string, Set<string>>()
  const columns = statement<Column>(
    db,
    `SELECT m.name AS owner, c.name FROM sqlite_master m, pragma_table_info(m.name) c
     WHERE m.type = 'table' AND m.name IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify([...tablesRead]))
  for (const { owner, name } of columns) there.set(owner, (there.get(owner) ?? new Set()).add(name))
  for (const table of tables) if (tablesRead.has(table.name)) completeTable(db, table, there.get(table.name))
}

function completeTable(db: Db, { name, columns }: Table, there?: ReadonlySet<string>): void {
  const missing = Object.entries(columns)
    .filter(([column]) => !there?.has(column))
    .map(([column, definition]) => `${usualValue(definition)} AS ${column}`)
  if (!missing.length) return
  const found = there ? `*, ${missing} FROM main.${name}` : `${missing} WHERE FALSE`
  db.exec(`CREATE TEMP VIEW ${name} AS SELECT ${found}`)
}

const usualValue = (definition: string): string =>
  /DEFAULT ('[^']*'|-?[\d.]+)/.exec(addableDefinition(definition))?.[1] ?? 'NULL'
