import { PdvDatabase } from '../connection'

/**
 * How far the numbers of a table go on, where the company's other computers know its rows by them. People read some of
 * these numbers as codes, so they stay short where few are given out in a day.
 */
const steps = {
  ...{ sale_items: 1_000_000, stock_adjustments: 1_000_000, cash_sessions: 1_000_000 },
  ...{ products: 10_000, product_variants: 10_000, categories: 10_000, purchase_list_items: 10_000 },
  ...{ customers: 10_000, suppliers: 10_000, supplier_products: 10_000, vendors: 10_000, users: 10_000 },
  ...{ accounts: 10_000, reminders: 10_000, payment_methods: 10_000, operator_sessions: 10_000 },
  ...{ restaurant_tables: 10_000, restaurant_table_items: 10_000, service_quotes: 10_000 },
}

/**
 * A database put back from an older copy would give its latest numbers out again, and the cloud would take what is new for
 * what it knows. So they go on far beyond any that may have been used.
 */
export function passUsedNumbers(path: string): void {
  const db = new PdvDatabase(path)
  try {
    const exists = db.prepare("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?")
    db.transaction(() => {
      if (!exists.get('sqlite_sequence')) return
      const last = db.prepare<[string], number>('SELECT max(seq) FROM sqlite_sequence WHERE name = ?').pluck()
      for (const [table, step] of Object.entries(steps)) {
        if (!exists.get(table)) continue
        const next = (last.get(table) ?? 0) + step
        db.prepare('DELETE FROM sqlite_sequence WHERE name = ?').run(table)
        db.prepare('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)').run(table, next)
      }
    })()
    db.pragma('wal_checkpoint(TRUNCATE)')
  } finally {
    db.close()
  }
}
