/*
 * Adds up sales by operator and shift and joins them to the active users. Each sales database is
 * grouped by itself, the parts are merged, and a user then gets a line for each shift sold in, or
 * one of zeros from `nothingIn`. The summary is made from these lines, so sales of users who
 * aren't active count in none of its figures.
 */
import { grouped } from '../../../../common/grouped'
import { roundCurrency } from '../../../../common/money'
import type { ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { companySalesDbs } from '../../../sales-history/company-copy/counted'
import { saleSql, withoutLists } from '../../reading/scope'
import { shiftHours, shiftLabel } from '../../shift-texts'
import { countedSales, fromSales } from '../counted-sales'
import { money, soldInAll, sumOf } from '../figures'
import { roleLabel } from './role-label'

type Operator = { id: number; name: string; username: string; role: string; own_shift: string }
type Sold = {
  operator_id: number
  work_shift: string
  sales_count: number
  sales_total: number
  profit: number
  first_sale: string | null
  last_sale: string | null
}

/** What everybody at the tills sold, shift by shift. Who sold nothing has a line, too. */
export function operatorsReport(everybody: ReportScope): ReportResult {
  const scope = withoutLists(everybody)
  const { where, values } = countedSales(scope)
  const parts = companySalesDbs().flatMap(db =>
    statement<Sold>(
      db,
      `SELECT s.operator_id, ${saleSql.shift} AS work_shift, COUNT(*) AS sales_count, ROUND(SUM(s.total), 2) AS sales_total,
       ROUND(SUM(s.net_profit), 2) AS profit, MIN(s.created_at) AS first_sale, MAX(s.created_at) AS last_sale
     ${fromSales} WHERE ${where} AND s.operator_id > 0 GROUP BY 1, 2`,
    ).all(values),
  )
  // The same operator and shift can come from more than one database: parts of 10 and 5 sales
  // become one line of 15. Times are ISO text, so sorting them as text puts the earliest first and
  // the latest last. The sums are rounded again, as adding decimals can leave a tiny remainder.
  const sold = grouped(parts, ({ operator_id, work_shift }) => `${operator_id} ${work_shift}`).map(
    ([, some]): Sold => ({
      ...some[0]!,
      sales_count: sumOf(some, 'sales_count'),
      sales_total: roundCurrency(sumOf(some, 'sales_total')),
      profit: roundCurrency(sumOf(some, 'profit')),
      first_sale: some.map(({ first_sale }) => first_sale).sort()[0]!,
      last_sale: some
        .map(({ last_sale }) => last_sale)
        .sort()
        .at(-1)!,
    }),
  )
  // An `operatorId` of 0 means everybody. A user without a shift counts as `morning`, which
  // matters only where he sold nothing.
  const operators = statement<Operator>(
    state.db,
    `SELECT id, name, username, role, COALESCE(NULLIF(work_shift, ''), 'morning') AS own_shift
     FROM users WHERE active = 1 AND (@operatorId = 0 OR id = @operatorId) ORDER BY pdv_fold(name), id`,
  ).all(scope)
  const rows = operators
    .flatMap(({ own_shift, ...operator }) => {
      const own = sold.filter(({ operator_id }) => operator_id === operator.id)
      // The id kept is that of the user: `operator_id` is dropped, since in a line of zeros it is
      // only 0.
      return (own.length ? own : nothingIn(own_shift, scope)).map(({ operator_id: _, ...shift }) => ({
        ...operator,
        role: roleLabel(operator.role),
        ...shift,
        work_shift_label: shiftLabel(shift.work_shift),
        schedule: shiftHours(shift.work_shift),
      }))
    })
    .sort((one, other) => other.sales_total - one.sales_total)
  // Somebody who sold in two shifts has two lines but is one operator, hence the set of ids.
  return {
    summary: [
      { label: 'Operadores', value: new Set(rows.map(({ id }) => id)).size },
      { label: 'Vendas realizadas', value: sumOf(rows, 'sales_count') },
      soldInAll(sumOf(rows, 'sales_total')),
      money('Lucro gerado', sumOf(rows, 'profit')),
    ],
    columns: [
      { key: 'name', label: 'Operador' },
      { key: 'username', label: 'Usuário interno' },
      { key: 'role', label: 'Perfil' },
      { key: 'work_shift_label', label: 'Turno' },
      { key: 'schedule', label: 'Horário' },
      { key: 'sales_count', label: 'Vendas' },
      { key: 'sales_total', label: 'Total', type: 'money' },
      { key: 'profit', label: 'Lucro', type: 'money' },
      { key: 'first_sale', label: 'Primeira venda', type: 'date' },
      { key: 'last_sale', label: 'Última venda', type: 'date' },
    ],
    rows,
  }
}

/** Nobody belongs to a register where he hasn't sold. */
function nothingIn(work_shift: string, { workShift, cashDevice }: ReportScope): Sold[] {
  // Asked for the morning, somebody of the night shift who sold nothing gets no line; asked for no
  // shift, he gets one under his own.
  if (cashDevice || (workShift && workShift !== work_shift)) return []
  const figures = { sales_count: 0, sales_total: 0, profit: 0, first_sale: null, last_sale: null }
  return [{ operator_id: 0, work_shift, ...figures }]
}
