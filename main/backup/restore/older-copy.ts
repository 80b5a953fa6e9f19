import { nameMovedSales } from '../../cash/older-files'
import { PdvDatabase } from '../../database/connection'
import { columnsOf } from '../../database/schema/columns'
import { secondPayments } from '../../database/schema/sales'
import { createTable } from '../../database/schema/table'
import { readSecondPayments } from '../../sale/store/older-files'

/**
 * Of an older copy only some rows come back, and no opening brings them to today's form any more: what the copy says about
 * its sales in other places is put where it stands today. The copy is a file of our own.
 */
export function completeOlderCopy(path: string): void {
  const copy = new PdvDatabase(path)
  try {
    const has = (table: string, column = 'id') => columnsOf(copy, table).has(column)
    if (!has('sales')) return
    if (has('audit_logs') && !has(secondPayments.name)) {
      createTable(copy, secondPayments)
      readSecondPayments(copy)
    }
    if (has('cash_movements') && !has('cash_movements', 'sale_id')) {
      copy.exec('ALTER TABLE cash_movements ADD COLUMN sale_id INTEGER')
      nameMovedSales(copy)
    }
  } finally {
    copy.close()
  }
}
