/*
 * Finds the hours in which most sales are made. Each sales database groups its own sales by hour,
 * the groups of the same hour are joined and sorted, and the first row becomes the peak in the
 * summary.
 */
import { grouped } from '../../../../common/grouped'
import { roundCurrency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { companySalesDbs } from '../../../sales-history/company-copy/counted'
import { saleSql } from '../../reading/scope'
import { countedSales, fromSales } from '../counted-sales'
import { money, sumOf } from '../figures'

type Hour = { hour: string; sales: number; revenue: number }

/** When the shop is busy; the busiest hour comes first. */
export function peakHoursReport(scope: ReportScope): ReportResult {
  const { where, values } = countedSales(scope)
  // The first two characters of the time make the hour, so 14:37 counts under 14:00. Hours without
  // sales give no row.
  const sold = companySalesDbs().flatMap(db =>
    statement<Hour>(
      db,
      `SELECT SUBSTR(${saleSql.time}, 1, 2) || ':00' AS hour, COUNT(*) AS sales, SUM(s.total) AS revenue
       ${fromSales} WHERE ${where} GROUP BY hour`,
    ).all(values),
  )
  const rows = grouped(sold, ({ hour }) => hour)
    .map(([hour, rows]) => {
      // 3 sales for 60 in one database and 2 for 45 in another make 5 sales, 105 of revenue and an
      // average of 21. The division needs no guard, as a group exists only where a sale does.
      const [sales, revenue] = [sumOf(rows, 'sales'), roundCurrency(sumOf(rows, 'revenue'))]
      return { hour, sales, revenue, average_ticket: roundCurrency(revenue / sales) }
    })
    .sort((one, other) => other.sales - one.sales || other.revenue - one.revenue)
  // Undefined when nothing was sold, hence the dash and the zero below. Equal sale counts were
  // already settled by revenue.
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
