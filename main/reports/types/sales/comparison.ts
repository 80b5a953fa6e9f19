import { daysFromTo, shiftDate } from '../../../../common/dates'
import { currency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { creditTotals } from '../../../credit/summary/figures'
import { statement } from '../../../database/statements'
import { costTotals } from '../../../finance/costs/totals'
import { businessDate } from '../../../frame/clock'
import { reportDb } from '../../../returns/report-db'
import { saleSql } from '../../reading/scope'
import { registerName, thisRegister } from '../../registers'
import { countedSales, fromSales } from '../counted-sales'
import { money } from '../figures'

type Figures = { sale_count: number; revenue: number; profit: number; average_ticket: number }
type Ranked = Figures & { name: string; sessions: number | null }

const figures = `COUNT(*) AS sale_count, ROUND(TOTAL(s.total), 2) AS revenue, ROUND(TOTAL(s.net_profit), 2) AS profit,
  ROUND(COALESCE(AVG(s.total), 0), 2) AS average_ticket`

/** The period beside the one just before it, and who sold most. */
export function comparisonReport(scope: ReportScope): ReportResult {
  const now = figuresOf(scope)
  const before = figuresOf(previousPeriod(scope))
  const registers = registerRanking(scope)
  const operators = operatorRanking(scope)
  const owed = creditTotals(businessDate(), businessDate())
  return {
    summary: [
      { label: 'Vendas no período', value: now.sale_count },
      money('Total vendido', now.revenue),
      money('Período anterior', before.revenue),
      { label: 'Variação', value: change(now.revenue, before.revenue), type: 'percent' },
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
  const days = Math.max(1, daysFromTo(scope.start, scope.end) + 1)
  return { ...scope, start: shiftDate(scope.start, -days), end: shiftDate(scope.start, -1) }
}

/** In percent. What follows nothing has grown by all of it. */
const change = (now: number, before: number) => (before > 0 ? ((now - before) / before) * 100 : now > 0 ? 100 : 0)

const best = (label: string, row: Ranked | undefined) => ({
  label,
  value: row?.name ?? '—',
  hint: row ? `${row.sale_count} venda(s) • ${currency(row.revenue)}` : '',
})

const placed = (group: string, rows: Ranked[]) => rows.map((row, at) => ({ group, position: at + 1, ...row }))

function figuresOf(scope: ReportScope): Figures {
  const { where, values } = countedSales(scope)
  return statement<Figures>(reportDb(), `SELECT ${figures} ${fromSales} WHERE ${where}`).get(values)!
}

function registerRanking(scope: ReportScope): Ranked[] {
  const { where, values } = countedSales(scope)
  return statement<Figures & { device: string; sessions: number }>(
    reportDb(),
    `SELECT COALESCE(NULLIF(cs.device_fingerprint, ''), '${thisRegister}') AS device,
       COUNT(DISTINCT s.cash_session_id) AS sessions, ${figures}
     ${fromSales} WHERE ${where} GROUP BY device ORDER BY revenue DESC`,
  )
    .all(values)
    .map(({ device, ...row }, at) => ({ name: registerName(device, at + 1), ...row }))
}

function operatorRanking(scope: ReportScope): Ranked[] {
  const { where, values } = countedSales(scope)
  return statement<Ranked>(
    reportDb(),
    `SELECT ${saleSql.operator} AS name, NULL AS sessions, ${figures}
     ${fromSales} WHERE ${where} GROUP BY COALESCE(s.operator_id, 0), ${saleSql.operator} ORDER BY revenue DESC`,
  ).all(values)
}
