/*
 * Compares the sales of a period with those of the stretch of equal length before it, and ranks
 * registers and operators by revenue. Each sales database is queried for small groups of register,
 * session, operator and name. These groups are then joined in memory twice, once by register and
 * once by operator, so both rankings and the period's totals rest on the same rows. Only the
 * earlier period needs a second reading.
 */
import { daysFromTo, shiftDate } from '../../../../common/dates'
import { currency, roundCurrency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { registerLabel, unnamedRegister } from '../../../computer/register'
import { creditOwed } from '../../../credit/summary/figures'
import { statement } from '../../../database/statements'
import { costTotals } from '../../../finance/costs/totals'
import { businessDate } from '../../../frame/clock'
import { companySalesDbs } from '../../../sales-history/company-copy/counted'
import { changePercent } from '../../change-percent'
import { saleSql } from '../../reading/scope'
import { countedSales, fromSales } from '../counted-sales'
import { money, soldInAll, sumOf } from '../figures'

/** What one person sold in one cash session. */
type Sold = Figures & { device: string; session: number | null; operator_id: number; operator: string }
type Figures = { sale_count: number; revenue: number; profit: number }

/** The period beside the one just before it, and who sold most. */
export function comparisonReport(scope: ReportScope): ReportResult {
  const sold = soldIn(scope)
  const now = figuresOf(sold)
  // The earlier period keeps the other filters of the scope, so like is compared with like.
  const before = figuresOf(soldIn(previousPeriod(scope)))
  // The rows of one session repeat for each operator who sold in it, so session numbers go through
  // a Set: two operators in session 7 make one opening. Sales without a session add none. The rank
  // is passed on to registerLabel along with the device.
  const registers = ranked(sold, ({ device }) => device).map(({ rows, first, ...figures }, at) => ({
    name: registerLabel(first.device, at + 1),
    sessions: new Set(rows.flatMap(({ session }) => session ?? [])).size,
    ...figures,
  }))
  // The key joins id and name because sales without an operator id all carry 0. By id alone,
  // different people would merge into one row under the first one's name.
  const operators = ranked(sold, row => `${row.operator_id} ${row.operator}`).map(({ rows: _, first, ...figures }) => ({
    name: first.operator,
    sessions: null,
    ...figures,
  }))
  // Credit is taken as of today's business date, whatever period was asked for, while the expenses
  // below follow the period.
  const owed = creditOwed(businessDate(), businessDate())
  return {
    summary: [
      { label: 'Vendas no período', value: now.sale_count },
      soldInAll(now.revenue),
      money('Período anterior', before.revenue),
      { label: 'Variação', value: changePercent(now.revenue, before.revenue), type: 'percent' },
      best('Melhor caixa', registers[0]),
      best('Melhor operador', operators[0]),
      money('Despesas', costTotals(scope.start, scope.end).expenses),
      money('Fiado em aberto', owed.open),
      money('Fiado vencido', owed.overdue),
    ],
    columns: [
      { key: 'group', label: 'Ranking' },
      { key: 'position', label: 'Posição' },
      { key: 'name', label: 'Caixa / operador' },
      { key: 'sessions', label: 'Aberturas' },
      { key: 'sale_count', label: 'Vendas' },
      { key: 'revenue', label: 'Total vendido', type: 'money' },
      { key: 'profit', label: 'Lucro', type: 'money' },
      { key: 'average_ticket', label: 'Ticket médio', type: 'money' },
    ],
    rows: [...placed('Caixa', registers), ...placed('Operador', operators)],
    printable: true,
  }
}

function previousPeriod(scope: ReportScope): ReportScope {
  // Both ends count, hence the + 1: the 10th to the 16th is 7 days, so the period before runs from
  // the 3rd to the 9th. At least one day is taken even if the end lies before the start.
  const days = Math.max(1, daysFromTo(scope.start, scope.end) + 1)
  return { ...scope, start: shiftDate(scope.start, -days), end: shiftDate(scope.start, -1) }
}

/**
 * With no sales there is no first row, and the figure shows a dash with an empty hint.
 */
const best = (label: string, row: (Figures & { name: string }) | undefined) => ({
  label,
  value: row?.name ?? '—',
  hint: row ? `${row.sale_count} venda(s) • ${currency(row.revenue)}` : '',
})

const placed = (group: string, rows: object[]) => rows.map((row, at) => ({ group, position: at + 1, ...row }))

function soldIn(scope: ReportScope): Sold[] {
  const { where, values } = countedSales(scope)
  // Sums leave the database unrounded and are rounded once the groups of all databases are joined.
  // GROUP BY 1, 2, 3, 4 means the first four columns, so their order in the SELECT must not change
  // without it.
  return companySalesDbs().flatMap(db =>
    statement<Sold>(
      db,
      `SELECT COALESCE(NULLIF(cs.device_fingerprint, ''), '${unnamedRegister}') AS device, s.cash_session_id AS session,
         COALESCE(s.operator_id, 0) AS operator_id, ${saleSql.operator} AS operator,
         COUNT(*) AS sale_count, SUM(s.total) AS revenue, SUM(s.net_profit) AS profit
       ${fromSales} WHERE ${where} GROUP BY 1, 2, 3, 4`,
    ).all(values),
  )
}

function figuresOf(sold: readonly Sold[]) {
  const [sale_count, revenue] = [sumOf(sold, 'sale_count'), roundCurrency(sumOf(sold, 'revenue'))]
  // With no sales the && gives 0 in place of 0 / 0, which would be NaN. Revenue of 100 over 3
  // sales gives 33.33.
  const average_ticket = roundCurrency(sale_count && revenue / sale_count)
  return { sale_count, revenue, profit: roundCurrency(sumOf(sold, 'profit')), average_ticket }
}

/** Whoever sold most comes first. */
function ranked(sold: readonly Sold[], keyOf: (row: Sold) => string) {
  const groups = new Map<string, Sold[]>()
  // The same register or operator may come from several databases and sessions; all its rows
  // gather under one key.
  for (const row of sold) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  // A group is made with its first row, so rows[0] is there. Equal revenues keep the order in
  // which they were first met.
  return [...groups.values()]
    .map(rows => ({ rows, first: rows[0]!, ...figuresOf(rows) }))
    .sort((one, other) => other.revenue - one.revenue)
}
