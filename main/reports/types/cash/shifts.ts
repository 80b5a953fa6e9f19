/*
 * Compares the work shifts of a period by what they sold and how many drawers were opened. Sales
 * and drawers come from two separate queries, each grouped by shift code, and are joined in memory
 * onto a fixed list of shifts. That list decides which rows exist, so a shift without activity
 * still appears, with zeros.
 */
import { workShiftCodes } from '../../../../common/people/work-shifts'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { reportDb } from '../../../returns/report-db'
import { saleSql, sessionScope, withoutLists } from '../../reading/scope'
import { shiftHours, shiftLabel } from '../../shift-texts'
import { countedSales, fromSales } from '../counted-sales'
import { money, notNarrowed, soldInAll, sumOf } from '../figures'

/**
 * The operators are distinct within one shift only. Someone who sold in two shifts counts in both,
 * so this column must not be added up.
 */
type Sold = { id: string; sale_count: number; revenue: number; profit: number; operators: number }
type Opened = { id: string; sessions: number; open_cash: number }

/** What each shift sold, and how many drawers were opened for it. */
export function shiftsReport(scope: ReportScope): ReportResult {
  const sales = countedSales(scope)
  const sold = statement<Sold>(
    reportDb(),
    `SELECT ${saleSql.shift} AS id, COUNT(*) AS sale_count, ROUND(SUM(s.total), 2) AS revenue,
       ROUND(SUM(s.net_profit), 2) AS profit, COUNT(DISTINCT s.operator_id) AS operators
     ${fromSales} WHERE ${sales.where} GROUP BY 1`,
  ).all(sales.values)
  // Leaves out the lists of chosen people, shifts and registers, which narrow the sales alone;
  // notNarrowed tells the reader so below the report.
  const drawers = sessionScope(withoutLists(scope))
  const opened = statement<Opened>(
    state.db,
    `SELECT COALESCE(NULLIF(cs.work_shift, ''), 'morning') AS id, COUNT(*) AS sessions,
       COUNT(*) FILTER (WHERE cs.status = 'open') AS open_cash
     FROM cash_sessions cs WHERE cs.opened_at >= @from AND cs.opened_at < @until AND ${drawers.where} GROUP BY 1`,
  ).all(drawers.values)
  // The order of the spreads matters: zeros first, then whatever was found. A shift with 2 drawers
  // and no sale keeps sale_count 0 and gets sessions 2, since spreading an undefined result adds
  // nothing. If the scope names one shift, only that row is made. A code outside the list gets no
  // row and is missing from the totals too.
  const rows = (scope.workShift ? [scope.workShift] : workShiftCodes).map(code => ({
    id: code,
    work_shift_label: shiftLabel(code),
    schedule: shiftHours(code),
    ...{ sessions: 0, open_cash: 0, operators: 0, sale_count: 0, revenue: 0, profit: 0 },
    ...opened.find(({ id }) => id === code),
    ...sold.find(({ id }) => id === code),
  }))
  return {
    summary: [
      { label: 'Turnos analisados', value: rows.length },
      { label: 'Caixas abertos', value: sumOf(rows, 'open_cash') },
      { label: 'Vendas', value: sumOf(rows, 'sale_count') },
      soldInAll(sumOf(rows, 'revenue')),
      money('Lucro líquido', sumOf(rows, 'profit')),
    ],
    columns: [
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'schedule', label: 'Horário' },
      { key: 'sessions', label: 'Caixas no período' },
      { key: 'open_cash', label: 'Abertos agora' },
      { key: 'operators', label: 'Funcionários' },
      { key: 'sale_count', label: 'Vendas' },
      { key: 'revenue', label: 'Total vendido', type: 'money' },
      { key: 'profit', label: 'Lucro', type: 'money' },
    ],
    rows,
    selectedFilters: notNarrowed(scope, 'Caixas'),
  }
}
