import { runReport } from '../../run/run-report'
import { setReports } from '../../store'

/** Puts the groups that are ticked together in one report. */
export const openGeneralReport = (): Promise<void> => runReport('general_complete', 'Relatório geral personalizado')

/** Every movement of money of the period, line by line. */
export function openStatement(): Promise<void> {
  setReports({ generalMode: 'cashflow' })
  return openGeneralReport()
}
