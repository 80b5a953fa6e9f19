import { roundCurrency } from '../../../../common/money'
import type { StudioFiscal } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import type { StudioScope } from '../period'
import { netSales } from './counted'

const statesOf = {
  authorized: ['authorized', 'approved', 'issued', 'success'],
  cancelled: ['cancelled', 'canceled'],
  rejected: ['rejected', 'denied', 'error', 'failed'],
}

/** What became of the fiscal notes of these days' sales, in whatever state the sales are. */
export function fiscalNotes(scope: StudioScope): StudioFiscal {
  const { netOf, values } = netSales(scope, 'TRUE')
  const groups = netOf(
    ({ sales, where }) => `
      SELECT LOWER(COALESCE(NULLIF(f.status, ''), 'pending')) AS status,
        UPPER(COALESCE(NULLIF(f.document_type, ''), 'documento')) AS document_type, COUNT(*) AS count,
        SUM(s.total) AS total
      FROM ${sales} CROSS JOIN fiscal_documents f ON f.sale_id = s.id WHERE ${where} GROUP BY 1, 2`,
  )
  const rows = statement<StudioFiscal['rows'][number]>(
    reportDb(),
    `SELECT status, document_type, SUM(count) AS count, ROUND(SUM(total), 2) AS total
     FROM (${groups.join(' UNION ALL ')}) GROUP BY 1, 2 ORDER BY count DESC`,
  ).all(values)

  const sum = (some: StudioFiscal['rows'], field: 'count' | 'total') =>
    roundCurrency(some.reduce((total, row) => total + row[field], 0))
  const of = (states: readonly string[]) => rows.filter(({ status }) => states.includes(status))
  const authorized = of(statesOf.authorized)
  const others = rows.filter(({ status }) => !Object.values(statesOf).flat().includes(status))
  return {
    total: sum(rows, 'count'),
    value: sum(rows, 'total'),
    authorized: sum(authorized, 'count'),
    authorizedValue: sum(authorized, 'total'),
    pending: sum(others, 'count'),
    rejected: sum(of(statesOf.rejected), 'count'),
    cancelled: sum(of(statesOf.cancelled), 'count'),
    rows,
  }
}
