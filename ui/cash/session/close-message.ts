/*
 * Turns the outcome of a cash close into a message and a tone, in three cases: no report asked
 * for, report printed, report not printed. Only the last one warns, and its text still says first
 * that the cash is closed.
 */
import type { CloseReportOutcome } from '../../../common/selling/cash'
import { withFullStop } from '../../shell/error-message'

/** What to tell an owner or administrator after a close: the cash is closed, whatever the printer did. */
export function cashCloseResultMessage(outcome: CloseReportOutcome): { message: string; tone: 'success' | 'warning' } {
  // An outcome without a choice counts as "none", so its print fields are not looked at.
  const { closeReportChoice: choice = 'none' } = outcome
  if (choice === 'none')
    return {
      message: 'Caixa fechado. Nenhum relatório foi impresso; o admin pode imprimir depois.',
      tone: 'success',
    }
  const report = choice === 'day' ? 'Relatório do dia' : 'Resumo deste caixa'
  if (outcome.closeReportPrinted)
    return {
      message: `${report} enviado para ${outcome.closeReportPrinterName || 'a impressora configurada'}.`,
      tone: 'success',
    }
  return {
    message: `Caixa fechado, mas ${report.toLowerCase()} não imprimiu: ${withFullStop(outcome.closeReportPrintError || 'verifique a impressora')}`,
    tone: 'warning',
  }
}
