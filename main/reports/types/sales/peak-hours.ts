import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import { saleSql } from '../../reading/scope'
import { countedSales, fromSales } from '../counted-sales'
import { money } from '../figures'

type Hour = { hour: string; sales: number; revenue: number; average_ticket: number }

/** When the shop is busy; the busiest hour comes first. */
export function peakHoursReport(scope: ReportScope): ReportResult {
  const { where, values } = countedSales(scope)
  const rows = statement<Hour>(
    reportDb(),
    `SELECT SUBSTR(${saleSql.time}, 1, 2) || ':00' AS hour, COUNT(*) AS sales, ROUND(SUM(s.total), 2) AS revenue,
       ROUND(AVG(s.total), 2) AS average_ticket
     ${fromSales} WHERE ${where} GROUP BY hour ORDER BY sales DESC, revenue DESC`,
  ).all(values)
  const [peak] = rows
  return {
    summary: [
      { label: 'Horário de pico', value: peak?.hour ?? '—' },
      { label: 'Vendas no pico', value: peak?.sales ?? 0 },
      money('Faturamento no pico', peak?.revenue),
    ],
    columns: [
      { key: 'hour', label: 'Horário' },
      { key: 'sales', label: 'Vendas' },
      { key: 'revenue', label: 'Faturamento', type: 'money' },
      { key: 'average_ticket', label: 'Ticket médio', type: 'money' },
    ],
    rows,
  }
}
