/*
 * Builds a year's overview of goals and sales for either employees or vendors, for the management
 * only. It gathers members, goals and a single reading of sales, lets monthRows make the rows of
 * each month, and has combined sum them by month, for the year and over all months that count.
 * Months are compared as texts throughout, which works because they are written as YYYY-MM.
 */
import { canViewManagementFinancials } from '../../common/people/roles'
import { businessDate } from '../frame/clock'
import { storedGoals } from './goal-store'
import { combined } from './goals'
import { teamMembers } from './members'
import { requireOperator } from './operator'
import { currentMonth, monthRows, withVendorGoals } from './performance'
import { salesOf } from './sold'

const rule =
  'Percentual geral: soma do realizado ÷ soma das metas, por critério. Com valor e pedidos, vale o menor percentual. Inclui somente pessoas com meta naquele critério e meses iniciados; funcionários e vendedores nunca são somados entre si. Meses antigos sem meta registrada não têm percentual reconstruído.'

/** The twelve months of a year, and all months that ever had a goal, for one kind of people. */
export function teamHistory({
  year = businessDate().slice(0, 4),
  kind,
}: {
  year?: number | string
  kind?: string
} = {}) {
  if (!canViewManagementFinancials(requireOperator()))
    throw new Error('O histórico da equipe está disponível para a gestão.')
  const wanted = Number(year)
  if (!Number.isInteger(wanted) || wanted < 2000 || wanted > 2100) throw new Error('Selecione um ano válido.')

  const now = currentMonth()
  const members = teamMembers()
  const goals = withVendorGoals(storedGoals(), members)
  const months = Array.from({ length: 12 }, (_, at) => `${wanted}-${String(at + 1).padStart(2, '0')}`)
  // Keeps well-formed months outside the chosen year that have begun. With 2026 chosen, a goal
  // stored for 2025-11 adds that month to the accumulated figures.
  const others = Object.keys(goals.months)
    .filter(month => /^\d{4}-(0[1-9]|1[0-2])$/.test(month) && !months.includes(month) && month <= now)
    .sort()
  const all = [...months, ...others].sort()

  // Whatever is not 'vendor', a missing kind included, means the employees.
  const wantedKind = kind === 'vendor' ? 'vendor' : 'user'
  const people = members.filter(member => member.kind === wantedKind)
  // One query spans the earliest to the latest month. The day 31 is only an upper bound for
  // comparing texts, so it serves shorter months too.
  const sales = salesOf(`${all[0]}-01`, `${all.at(-1)}-31`)
  const rowsOf = (month: string) =>
    monthRows(
      month,
      people,
      members,
      goals,
      sales.filter(sale => sale.month === month),
    )
  // Months to come still get rows and appear in the list, but their goals stay out of the totals,
  // where they would lower the percentage.
  const ofYear = months.map(month => ({ month, future: month > now, rows: rowsOf(month) }))
  const started = ofYear.filter(({ future }) => !future).flatMap(({ rows }) => rows)
  return {
    months: ofYear.map(({ month, future, rows }) => ({ month, future, ...combined(rows) })),
    total: combined(started),
    accumulated: combined([...started, ...others.flatMap(rowsOf)]),
    rule,
  }
}
