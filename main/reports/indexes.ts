import type { Db } from '../database/connection'
import { define } from '../database/schema/define'
import { saleBusinessDateSql } from './daily'
import { reportSaleRecognitionSql } from './recognition'

/** Entries of the ledger that may still wait for money: few among those of years. */
export const mayBeOpen = "status NOT IN ('paid', 'cancelled')"

/**
 * Nearly every report begins with the sales of some days that count as revenue: the first index holds these alone, with
 * whom and which register they belong to.
 */
export function installReportIndexes(db: Db): void {
  const day = saleBusinessDateSql.replaceAll('s.', '')
  const recognised = reportSaleRecognitionSql('')
  define(
    db,
    'INDEX',
    'sales_counted',
    `ON sales (${day}, cash_session_id, operator_id, operator_name) WHERE ${recognised}`,
  )
  // A product's own row is long: for where it belongs, those of a month's goods would be most of the catalog.
  define(db, 'INDEX', 'products_placed', 'ON products (id, supplier_id, category)')
  define(db, 'INDEX', 'fiscal_documents_counted', 'ON fiscal_documents (sale_id, status, document_type)')
  define(
    db,
    'INDEX',
    'accounts_open',
    `ON accounts (due_date, id, type, status, amount, paid_amount, deleted_at) WHERE ${mayBeOpen}`,
  )
}
