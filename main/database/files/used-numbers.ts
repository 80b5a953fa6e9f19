import { PdvDatabase } from '../connection'

/**
 * How far the numbers go on, for the tables whose rows the company's other computers know by them. People read some of the
 * latter as codes, so these stay short.
 */
const steps = new Map([
  ...['sale_items', 'stock_adjustments', 'cash_sessions'].map(table => [table, 1_000_000] as const),
  ...[
    ...['products', 'product_variants', 'categories', 'suppliers', 'supplier_products', 'purchase_list_items'],
    ...['users', 'operator_sessions', 'vendors', 'customers', 'accounts', 'reminders', 'payment_methods'],
    ...['restaurant_tables', 'restaurant_table_items', 'service_quotes'],
  ].map(table => [table, 10_000] as const),
])

/**
 * A database put back from an older copy would give its latest numbers out again, and the cloud would take what is new for
 * what it knows. So they go on far beyond any that may have been used. The company's main computer then no longer knows
 * what it sent last either: it first takes back from the cloud what came after the copy.
 */
export function passUsedNumbers(path: string): void {
  const db = new PdvDatabase(path)
  try {
    const exists = db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?")
    db.transaction(() => {
      if (!exists.get('sqlite_sequence')) return
      const last = db.prepare<[string], number>('SELECT max(seq) FROM sqlite_sequence WHERE name = ?').pluck()
      for (const [table, step] of steps) {
        if (!exists.get(table)) continue
        const next = (last.get(table) ?? 0) + step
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
