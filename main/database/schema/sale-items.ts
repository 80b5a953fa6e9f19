/*
 * Makes product_id of sale_items optional by editing the table's stored CREATE text, copying the
 * rows into a table built from it and giving that the old name. Text it does not recognise is
 * refused before anything is written, and the copy is one transaction, so a failure rolls back
 * whole. It must run outside any other transaction.
 */
import type { Db } from '../connection'

type SchemaRow = { type: string; sql: string }

/**
 * Lets a sold line stand without a product, as services and charges do. SQLite cannot relax a column, so an older
 * table is rebuilt whole or stays as it was. True when it was rebuilt.
 */
export function ensureOptionalSaleProduct(db: Db): boolean {
  const columns = db
    .prepare<[], { name: string; notnull: number }>("SELECT * FROM pragma_table_info('sale_items')")
    .all()
  if (!columns.find(column => column.name === 'product_id')?.notnull) return false
  // SQLite ignores a change of foreign_keys inside a transaction. With them still on, dropping the
  // table would delete its rows first and cascade to the tables that refer to them.
  if (db.inTransaction) throw new Error('A atualização dos itens de venda deve ocorrer antes das operações do caixa.')

  // Indexes that SQLite made for UNIQUE have no SQL of their own and return with the table.
  const own = db.prepare<[], SchemaRow>(
    "SELECT type, sql FROM sqlite_master WHERE tbl_name = 'sale_items' AND sql IS NOT NULL",
  )
  const parts = own.all()
  const created = parts.find(part => part.type === 'table')?.sql ?? ''
  // Turns "product_id INTEGER NOT NULL REFERENCES products(id)" into "product_id INTEGER
  // REFERENCES products(id)"; the rest stays.
  const relaxed = created.replace(/(["'`[]?\bproduct_id["'`\]]?\s+INTEGER)\s+NOT\s+NULL/i, '$1')
  if (relaxed === created) throw new Error('Estrutura de sale_items não reconhecida. O banco foi preservado.')
  const renamed = relaxed.replace(
    /^(\s*CREATE\s+TABLE\s+(?:IF\s+NOT\s+EXISTS\s+)?)(?:"sale_items"|`sale_items`|\[sale_items\]|sale_items)(?=[\s(])/i,
    '$1sale_items_optional423',
  )
  if (renamed === relaxed) throw new Error('Não foi possível preparar a atualização dos itens de venda.')

  const names = columns.map(column => `"${column.name.replaceAll('"', '""')}"`).join(', ')
  const sequence = db.prepare<[], number>("SELECT seq FROM sqlite_sequence WHERE name = 'sale_items'").pluck()
  const lastId = sequence.get() ?? 0
  const violations = () => new Set((db.pragma('foreign_key_check') as unknown[]).map(row => JSON.stringify(row)))
  // Broken references from before are remembered, so that only new ones stop the update.
  const before = violations()
  const settings = ['foreign_keys', 'legacy_alter_table'].map(name => [name, db.pragma(name, { simple: true })])

  db.pragma('foreign_keys = OFF')
  // Otherwise the rename could fail on a view or trigger that names the table just dropped.
  db.pragma('legacy_alter_table = ON')
  try {
    db.transaction(() => {
      db.exec(renamed)
      db.exec(`INSERT INTO sale_items_optional423 (${names}) SELECT ${names} FROM sale_items`)
      db.exec('DROP TABLE sale_items')
      db.exec('ALTER TABLE sale_items_optional423 RENAME TO sale_items')
      // Dropping the table took these along. They return after the copy, so no insert trigger
      // fires for old rows.
      for (const part of parts) if (part.type !== 'table') db.exec(part.sql)
      // If id 120 was given and deleted and 100 is now the highest, the copy counts from 100; this
      // restores 120, so that no id is used twice.
      if ((sequence.get() ?? 0) < lastId) {
        db.exec("DELETE FROM sqlite_sequence WHERE name = 'sale_items'")
        db.prepare("INSERT INTO sqlite_sequence (name, seq) VALUES ('sale_items', ?)").run(lastId)
      }
      for (const violation of violations())
        if (!before.has(violation))
          throw new Error('A atualização alteraria vínculos de vendas. Nenhuma alteração foi gravada.')
    }).immediate()
    return true
  } finally {
    for (const [name, value] of settings) db.pragma(`${name} = ${value}`)
  }
}
