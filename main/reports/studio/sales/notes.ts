/*
 * Counts the fiscal documents that belong to the period's sales and adds up the totals of those
 * sales. The database groups them by status and document type, first in each half of `netSales`
 * and then across both. The headline figures are summed from these same rows, sorted by what
 * `noteStanding` makes of their status.
 */
import { type NoteStanding, noteStanding } from '../../../../common/fiscal/standing'
import { roundCurrency } from '../../../../common/money'
import type { StudioFiscal } from '../../../../common/reports/studio'
import { statement } from '../../../database/statements'
import { reportDb } from '../../../returns/report-db'
import type { StudioScope } from '../period'
import { netSales } from './counted'

/** What became of the fiscal notes of these days' sales, in whatever state the sales are. */
export function fiscalNotes(scope: StudioScope): StudioFiscal {
  // 'TRUE' stands where `countedSales` would put its condition for recognised sales.
  const { netOf, values } = netSales(scope, 'TRUE')
  // Each document counts, with the total of its sale. An empty status is taken as 'pending', an
  // empty type as 'DOCUMENTO'.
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

  // Serves counts as well, which are whole numbers and stay as they are when rounded.
  const sum = (some: StudioFiscal['rows'], field: 'count' | 'total') =>
    roundCurrency(some.reduce((total, row) => total + row[field], 0))
  const of = (standing: NoteStanding) => rows.filter(({ status }) => noteStanding(status) === standing)
  const authorized = of('authorized')
  // `total` and `value` cover all rows, whatever their standing.
  return {
    total: sum(rows, 'count'),
    value: sum(rows, 'total'),
    authorized: sum(authorized, 'count'),
    authorizedValue: sum(authorized, 'total'),
    pending: sum(of('waiting'), 'count'),
    rejected: sum(of('refused'), 'count'),
    cancelled: sum(of('cancelled'), 'count'),
    rows,
  }
}
