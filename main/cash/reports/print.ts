/*
 * Prints the closing report of a session or of a day and notes that it was printed. Both ways
 * build the HTML, wait for printReport and write only after the printer's driver has confirmed.
 * Since printing takes time, printReport also checks that the same company is still open before
 * its callers write to the database. A failed print throws and leaves no trace.
 */
import type { CashSessionSummary } from '../../../common/selling/cash'
import { statement } from '../../database/statements'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { isDelivered } from '../../printing/delivered'
import { printConfiguredThermalDocument } from '../../printing/pipeline/print'
import { getCurrentOpenCashSession } from '../sessions'
import { cashDayClosingReportHtml, reportDate } from './day-report'
import { cashClosingReportHtml } from './session-report'

/**
 * Only written into the audit entry; it changes nothing about the print itself.
 */
type Source = 'manual' | 'manual_reprint' | 'selected_at_close'
type Printed = { ok: true; printerName: string }

/** The complete closing of a session, or of the current one as it stands. */
export async function printCashSummary({ sessionId }: { sessionId?: number | null } = {}) {
  // A missing id or 0 means the session that is open now. With none open, the print is refused.
  const id = Number(sessionId) || getCurrentOpenCashSession()?.id
  if (!id) throw new Error('Caixa não encontrado.')
  return printCashSessionClosingReport(id, 'manual_reprint')
}

/**
 * Marked as a reprint, as in printCashSummary; calling the function below directly counts as
 * 'manual' unless told otherwise.
 */
export const printCashDay = ({ date }: { date: string }) => printCashDayClosingReport(date, 'manual_reprint')

export async function printCashSessionClosingReport(
  sessionId: CashSessionSummary['session']['id'],
  source: Source = 'manual',
): Promise<Printed & { sessionId: number }> {
  const printerName = await printReport(cashClosingReportHtml(sessionId), 'do resumo do caixa')
  // Reached only when printReport did not throw, so the time stands for a print that was
  // delivered.
  statement(state.db, 'UPDATE cash_sessions SET summary_printed_at = ? WHERE id = ?').run(now(), sessionId)
  auditPrint('cash.session_report.print', { sessionId, source, printerName })
  return { ok: true, sessionId, printerName: printerName || 'Impressora padrão do Windows' }
}

export async function printCashDayClosingReport(
  date: string,
  source: Source = 'manual',
): Promise<Printed & { date: string }> {
  // The checked date is used for the report, the audit entry and the answer alike.
  const day = reportDate(date)
  const printerName = await printReport(cashDayClosingReportHtml(day), 'do relatório')
  auditPrint('cash.day_report.print', { date: day, source, printerName })
  return { ok: true, date: day, printerName: printerName || 'Impressora padrão do Windows' }
}

/** The name of the printer that took it. Nothing is noted in a company that was opened while it printed. */
async function printReport(html: string, what: string): Promise<string> {
  // Taken before the wait and compared after it. The callers read state.db only once printing is
  // done, and by then it could belong to another company.
  const company = tenantRequestContext()
  const result = await printConfiguredThermalDocument(html, { silent: true })
  assertTenantRequestContext(company)
  // An answer from the print call is not enough: without a confirmed delivery this counts as a
  // failure.
  if (!isDelivered(result)) throw new Error(`O driver não confirmou o envio ${what}. Confira a impressora configurada.`)
  return result.printerName || getSetting('printer_name')
}

function auditPrint(action: string, details: object): void {
  // With nobody logged in, the print still succeeds but leaves no audit entry.
  if (state.currentOperator) audit(state.currentOperator.id, action, details)
}
