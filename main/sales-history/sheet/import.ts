import { randomUUID } from 'node:crypto'
import { digitsOf } from '../../../common/text'
import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { spreadsheetObjectRows } from '../../catalog/import/reading/object-rows'
import { sales } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { businessTimezone, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import type { SaleRow } from '../../sale/store/store-sale'
import { syncLocalDataInBackground } from '../../sync/local-data'
import { scheduleOperationalSync } from '../../sync/schedule'
import { type SheetSale, salesOfRows, saleTitles } from './rows'

type Outcome = 'created' | 'updated' | 'unchanged' | 'skipped'

/** Past sales from another program or an earlier export. They move no stock and touch no sale that was made here. */
export async function importSalesHistory() {
  const mayImport = () => assertCurrentOperatorOwnerAdmin('importar o histórico de vendas')
  mayImport()
  const context = tenantRequestContext()
  const [filePath] = await state.desktop.chooseFiles({
    title: 'Importar histórico de vendas',
    filters: [{ name: 'Planilhas', extensions: ['xlsx', 'xls', 'csv', 'tsv'] }],
  })
  if (!filePath) return { canceled: true as const }
  const rows = await spreadsheetObjectRows(filePath, saleTitles)
  const read = await inTurns(salesOfRows(rows))
  // Choosing and reading took time.
  assertTenantRequestContext(context)
  const operator = mayImport()

  const counts = { created: 0, updated: 0, unchanged: 0, skipped: 0 }
  state.db.transaction(() => {
    const store = storeSales()
    for (const sale of read) counts[sale ? store(sale) : 'skipped']++
    audit(operator.id, 'sales.history_imported', { rows: read.length, ...counts, stockAdjusted: false })
  })()
  scheduleOperationalSync('da importação do histórico de vendas')
  syncLocalDataInBackground()
  return { canceled: false as const, total: read.length, ...counts, stockAdjusted: false as const }
}

function storeSales(): (sale: SheetSale) => Outcome {
  const stamp = now()
  const zone = businessTimezone()
  const customers = customersByDocument()
  const written = new Set<string>()
  const operator = state.currentOperator
  const found = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE number = ?')

  return sale => {
    // Of several rows with one number the first holds: each would take back what the one before it wrote.
    if (written.has(sale.number)) return 'skipped'
    written.add(sale.number)
    const { number, date, time, isUndated, ...told } = sale
    const known = found.get(number)
    const values = {
      ...told,
      customer_id: customers.get(sale.customer_document) ?? null,
      gross_total: sale.subtotal,
      net_revenue: sale.total,
      net_profit: sale.total,
      ...{ business_date: date, business_time: time, business_timezone: zone },
    }
    if (!known) {
      insertRow(state.db, sales, {
        ...values,
        number,
        sync_uuid: randomUUID(),
        operator_id: operator?.id ?? null,
        operator_role: operator?.role ?? '',
        sale_channel: 'pos',
        sale_origin: 'import',
        fulfillment_type: 'in_store',
      })
      return 'created'
    }
    // Made here, or taken back here: the sheet knows nothing of that.
    if (known.sale_origin !== 'import' || known.cancelled_at) return 'skipped'
    if (isUnchanged(known, sale)) return 'unchanged'
    const { created_at, business_date, business_time, business_timezone, ...others } = values
    updateRow(state.db, sales, known.id, {
      ...others,
      ...(!isUndated && { created_at, business_date, business_time, business_timezone }),
      updated_at: known.updated_at || stamp,
      synced_at: null,
    })
    return 'updated'
  }
}

const isUnchanged = (known: SaleRow, sale: SheetSale): boolean =>
  Math.abs(known.total - sale.total) <= 0.009 &&
  (sale.isUndated || known.business_date === sale.date) &&
  known.customer_name === sale.customer_name &&
  known.payment_method === sale.payment_method &&
  known.status === sale.status

/** The first customer with each document, however it is written. */
function customersByDocument(): Map<string, number> {
  const rows = statement<{ id: number; document: string }>(
    state.db,
    "SELECT id, document FROM customers WHERE document <> '' ORDER BY id DESC",
  ).all()
  const byDocument = new Map(rows.map(({ id, document }) => [digitsOf(document), id]))
  byDocument.delete('')
  return byDocument
}
