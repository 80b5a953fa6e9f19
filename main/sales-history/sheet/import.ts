import type { OperatorView } from '../../../common/people/operator'
import { assertCurrentOperatorOwnerAdmin } from '../../access/rights'
import { spreadsheetObjectRows } from '../../catalog/import/reading/object-rows'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../../changes/schedule'
import { nameKey } from '../../customers/known'
import { statement } from '../../database/statements'
import { documentIn } from '../../finance/sheets/reading/party'
import { audit } from '../../frame/audit'
import { state } from '../../frame/state'
import { assertTenantRequestContext, type TenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { type SheetSale, salesOfRows, saleTitles } from './rows'
import { type CheckedSale, keepSheetSales, outcomeOf, saleNumbered, storeSheetSales } from './store'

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
  const read = await inTurns(whileSame(context, salesOfRows(rows, importedBefore)))
  // Choosing and reading took time.
  assertTenantRequestContext(context)
  const counts = await alone(() => inTurns(whileSame(context, importSales(read, mayImport()))))
  scheduleOperationalSync('da importação do histórico de vendas')
  syncLocalDataInBackground()
  return { canceled: false as const, total: read.length, ...counts, stockAdjusted: false as const }
}

function importedBefore(number: string) {
  const sale = saleNumbered(state.db, number)
  return sale?.sale_origin === 'import' ? sale : undefined
}

let isStoring = false

/** Two windows may have chosen a sheet each. */
async function alone<Result>(work: () => Promise<Result>): Promise<Result> {
  if (isStoring) throw new Error('Uma planilha já está sendo importada. Aguarde.')
  isStoring = true
  try {
    return await work()
  } finally {
    isStoring = false
  }
}

/** The company may change whenever others have their turn. */
function* whileSame<Result>(context: TenantRequestContext, work: Generator<unknown, Result>) {
  for (;;) {
    assertTenantRequestContext(context)
    const step = work.next()
    if (step.done) return step.value
    yield
  }
}

function* importSales(read: readonly (SheetSale | null)[], operator: OperatorView) {
  const { db } = state
  // A sheet that a power cut interrupted comes first.
  yield* storeSheetSales(db)
  const { checked, counts } = yield* checkSales(read, operator)
  yield* keepSheetSales(db, checked, () =>
    audit(operator.id, 'sales.history_imported', { rows: read.length, ...counts, stockAdjusted: false }),
  )
  yield* storeSheetSales(db)
  return counts
}

/** The sales that bring something new, and what becomes of all the others. */
function* checkSales(read: readonly (SheetSale | null)[], { id, role }: OperatorView) {
  const customers = customersByDocument()
  const numbers = new Set<string>()
  const checked: CheckedSale[] = []
  const counts = { created: 0, updated: 0, unchanged: 0, skipped: 0, undated: 0, madeHere: 0 }
  for (const row of read) {
    // Of several rows with one number the first holds: each would take back what the one before it wrote.
    const sale = row && !numbers.has(row.number) ? row : null
    const outcome = sale ? outcomeOf(sale, saleNumbered(state.db, sale.number)) : 'skipped'
    counts[outcome]++
    if (sale) {
      numbers.add(sale.number)
      if (outcome === 'skipped') counts.madeHere++
      if (outcome === 'created' && sale.isUndated) counts.undated++
      if (outcome === 'created' || outcome === 'updated') {
        const document = documentIn(sale.customer_document)
        const customer_id =
          customers.get(`${document} ${nameKey(sale.customer_name)}`) ?? customers.get(document) ?? null
        checked.push({ ...sale, customer_id, operator_id: id, operator_role: role })
      }
    }
    yield
  }
  return { checked, counts }
}

/** The first customer with each document, and with each document and name: a family may share one. */
function customersByDocument(): Map<string, number> {
  const rows = statement<{ id: number; document: string; name: string }>(
    state.db,
    "SELECT id, document, name FROM customers WHERE document <> '' ORDER BY id DESC",
  ).all()
  const byDocument = new Map<string, number>()
  for (const { id, document, name } of rows) {
    const whole = documentIn(document)
    if (whole) byDocument.set(whole, id).set(`${whole} ${nameKey(name)}`, id)
  }
  return byDocument
}
