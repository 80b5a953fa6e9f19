import type { TablePartialSummary } from '../../../main/tables/types'
import { pos, setPos } from '../../pos/state'
import { rendererApi } from '../../shell/client'
import { writeTab } from './tab'

/** The account of the table on the screen as it is stored; refused when the screen has another one by then. */
export async function loadTablePartialSummary(): Promise<TablePartialSummary> {
  const { tableId } = pos().draft
  const summary = await rendererApi.invoke('delivery:table:partial-summary', { tableId: Number(tableId) })
  if (!summary.ok) throw new Error('Não foi possível conferir os pagamentos desta mesa. Tente cobrar novamente.')
  if (pos().draft.tableId !== tableId) throw new Error('A mesa mudou durante a conferência. Abra a cobrança novamente.')
  keepAccount(summary)
  return summary
}

/** What the table's tab and its figures know of the account. */
export function keepAccount(summary: TablePartialSummary): void {
  const { activeTabId, draft } = pos()
  if (draft.tableId !== String(summary.table.id)) return
  writeTab(activeTabId, () => ({ tablePartialPaid: summary.paid, tableServerTotal: summary.remaining }))
  setPos({ tablePartialSummary: summary })
}
