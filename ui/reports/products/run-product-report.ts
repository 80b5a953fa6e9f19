import { runReport } from '../run/run-report'
import { reports, setSelection } from '../store'

/** Each begins with the grouping that it is about; "Produtos vendidos" keeps the last one, but for the suppliers. */
function groupingOf(type: string): string {
  const own: Record<string, string> = {
    fashion_grade_sales: 'size',
    fashion_collection_sales: 'collection',
    inventory_balance: 'product',
    suppliers_sold: 'supplier',
  }
  const { groupBy } = reports().selection
  return own[type] ?? (groupBy && groupBy !== 'supplier' ? groupBy : 'product')
}

/** Opens a report that is put together by choosing products and suppliers. */
export async function openProductReport(type: string, title: string): Promise<void> {
  setSelection({ groupBy: groupingOf(type), page: 1 })
  await runReport(type, title)
}
