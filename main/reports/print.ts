import { assertCurrentOperatorManagement } from '../access/rights'
import { printConfiguredThermalDocument } from '../printing/pipeline/print'
import type { PrintResult } from '../printing/types'
import { purchaseListHtml } from '../stock/purchase-list/paper'
import { dailyReportHtml } from './daily-paper'

/** A day, or what has to be bought, on the receipt printer. */
export function printReport({ type, date }: { type?: string; date?: string } = {}): Promise<PrintResult> {
  assertCurrentOperatorManagement('imprimir relatórios')
  return printConfiguredThermalDocument(type === 'purchase_list' ? purchaseListHtml() : dailyReportHtml(date))
}
