import { PdvDatabase } from '../connection'

/** Tables whose rows the company's other computers know by this computer's numbers. */
const told = ['sale_items', 'stock_adjustments', 'cash_sessions']
const far = 1_000_000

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
      for (const table of told) {
        if (!exists.get(table)) continue
        const next = (last.get(table) ?? 0) + far
        db.prepare('DELETE FROM sqlite_sequence WHERE name = ?').run(table)
        db.prepare('INSERT INTO sqlite_sequence (name, seq) VALUES (?, ?)').run(table, next)
      }
    })()
    db.pragma('wal_checkpoint(TRUNCATE)')
  } finally {
    db.close()
  }
}
