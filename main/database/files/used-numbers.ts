import { type Db, PdvDatabase } from '../connection'

/** How far the numbers go on: beyond all that may have been given since the copy was made. */
const usualStep = 1_000_000

/** People read some of these numbers as codes, so they stay short. */
const shortStep = 10_000
const short = new Set([
  ...['products', 'product_variants', 'categories', 'suppliers', 'supplier_products', 'purchase_list_items'],
  ...['users', 'operator_sessions', 'vendors', 'customers', 'accounts', 'reminders', 'payment_methods'],
  ...['restaurant_tables', 'restaurant_table_items', 'service_quotes', 'internal_consumptions'],
  ...['gas_orders522', 'technical_service_orders'],
])

export type UsedNumbers = ReadonlyMap<string, number>

/** The last number that each table of a database has given. */
export function usedNumbers(db: Db): UsedNumbers {
  if (!db.prepare("SELECT 1 FROM sqlite_master WHERE name = 'sqlite_sequence'").get()) return new Map()
  return new Map(
    db.prepare<[], [string, number]>('SELECT name, max(seq) FROM sqlite_sequence GROUP BY name').raw().all(),
  )
}

/**
 * A database put back from an older copy would give its latest numbers out again. The company's other computers know many
 * rows by them, the cloud would take what is new for what it knows, and whatever is still to be fetched from a later copy
 * would have its number taken. `replaced`: those of the database whose place it takes, for one copy may be put back twice.
 * The company's main computer then no longer knows what it sent last either: it first takes back from the cloud what came
 * after the copy.
 */
export function passUsedNumbers(path: string, replaced: UsedNumbers = new Map()): void {
  const db = new PdvDatabase(path)
  try {
    const exists = db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?")
    const counting = db
      .prepare<[], string>("SELECT name FROM sqlite_master WHERE type = 'table' AND sql LIKE '%AUTOINCREMENT%'")
      .pluck()
    db.transaction(() => {
      if (!exists.get('sqlite_sequence')) return
      const used = usedNumbers(db)
      for (const table of counting.all()) {
        const last = Math.max(used.get(table) ?? 0, replaced.get(table) ?? 0)
        const next = last + (short.has(table) ? shortStep : usualStep)
        db.prepare('DELETE FROM sqlite_sequence WHERE name = ?').run(table)
        db.prepare('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)').run(table, next)
      }
      if (exists.get('settings')) db.exec("UPDATE settings SET value = '' WHERE key = 'host_master_row_state'")
    })()
    db.pragma('wal_checkpoint(TRUNCATE)')
  } finally {
    db.close()
  }
}
