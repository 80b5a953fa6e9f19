import { textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { canViewManagementFinancials, isLoggedOwnerAdmin } from '../../common/people/roles'
import { type MonthlyGoal, monthRange, type TeamRow } from '../../common/people/team-goals'
import { statement } from '../database/statements'
import { businessDate } from '../frame/clock'
import { saleBusinessDateSql } from '../reports/daily'
import { reportSaleRecognitionSql } from '../reports/recognition'
import { reportDb } from '../returns/report-db'
import { type GoalStore, goalOf, linkOf, storedGoals, storeGoals } from './goal-store'
import { noGoal, score } from './goals'
import { isTerminal, type Member, teamMembers, type VendorRow, withoutVendorRow } from './members'
import { requireOperator } from './operator'

const rule =
  'Venda concluída ou a prazo conta uma vez. Cancelamentos e recebimentos de dívidas não somam pedidos. O bônus exige todas as metas configuradas e é apenas previsto, sem lançamento financeiro.'

export const currentMonth = (): string => businessDate().slice(0, 7)

/** The month of everybody whom this operator may see: the management sees all, the others themselves. */
export function teamPerformance({ month = currentMonth() }: { month?: string } = {}) {
  const operator = requireOperator()
  const { members, goals, rowsOf } = readMonth(month)
  const canManage = canViewManagementFinancials(operator)
  const ownKey = `user:${operator.username}`
  const linkedKey = linkOf(goals, operator.username)
  const visible = canManage ? members : members.filter(({ key }) => key === ownKey || key === linkedKey)
  return {
    month,
    rows: rowsOf(visible),
    canManage,
    canEdit: isLoggedOwnerAdmin(operator) && !isTerminal(),
    ownKey,
    linkedVendorId: activeVendor(members, linkedKey)?.id ?? null,
    vendors: canManage
      ? members.filter(({ kind, active }) => kind === 'vendor' && active === 1).map(withoutVendorRow)
      : [],
    scope: isTerminal()
      ? 'Vendas disponíveis neste caixa. Consulte o Host para a equipe completa.'
      : 'Vendas registradas e sincronizadas neste Host.',
    rule,
  }
}

function readMonth(month: string) {
  const { first, last } = monthRange(month)
  const members = teamMembers()
  const goals = withVendorGoals(storedGoals(), members)
  const rowsOf = (people: readonly Member[]) => monthRows(month, people, members, goals, salesOf(first, last))
  return { members, goals, rowsOf }
}

/** The month of every vendor, for those who may see them all, whoever they are in the team. */
export function vendorRows(month: string): TeamRow[] {
  const { members, rowsOf } = readMonth(month)
  return rowsOf(members.filter(({ kind }) => kind === 'vendor'))
}

export const activeVendor = (members: readonly Member[], key: string): Member | undefined =>
  members.find(member => member.key === key && member.kind === 'vendor' && member.active === 1)

/**
 * Before goals had months, each vendor had one for good. It becomes the goal of the running month, on the Host alone;
 * a month that is over keeps what it had.
 */
export function withVendorGoals(goals: GoalStore, members: readonly Member[]): GoalStore {
  const month = currentMonth()
  const missing = members.filter(({ key, vendor }) => vendor?.goal_amount && !goalOf(goals, month, key))
  if (isTerminal() || !missing.length) return goals
  const own = Object.fromEntries(missing.map(({ key, vendor }) => [key, vendorGoal(vendor!)]))
  const next = { ...goals, months: { ...goals.months, [month]: { ...goals.months[month], ...own } } }
  storeGoals(next)
  return next
}

const vendorGoal = (vendor: VendorRow): MonthlyGoal => ({
  amount: vendor.goal_amount,
  orders: 0,
  bonusEnabled: vendor.goal_bonus_enabled === 1,
  bonusType: vendor.goal_bonus_type === 'percent' ? 'percent' : 'fixed',
  bonus: vendor.goal_bonus_value,
})

export type SoldBy = {
  month: string
  vendor_id: number | null
  operator_id: number | null
  operator_username: string
  sales: number
  total: number
}

/** A login name may have gone from somebody who was deleted to somebody new: the sales of before are not theirs. */
const sellerSql = `COALESCE(
  (SELECT username FROM users WHERE id = s.operator_id AND username = s.operator_username || '#' || s.operator_id),
  s.operator_username, '')`

/** What counts as sold between two days, by month and by whoever sold it. */
export function salesOf(first: string, last: string): SoldBy[] {
  return statement<SoldBy>(
    reportDb(),
    `SELECT substr(${saleBusinessDateSql}, 1, 7) AS month, vendor_id, operator_id,
       ${sellerSql} AS operator_username, COUNT(*) AS sales, SUM(total) AS total
     FROM sales s WHERE ${saleBusinessDateSql} BETWEEN ? AND ? AND ${reportSaleRecognitionSql()}
     GROUP BY 1, 2, 3, 4`,
  ).all(first, last)
}

/** An older sale names its operator by number alone. */
const soldBy = (member: Member) => (sale: SoldBy) =>
  member.kind === 'vendor'
    ? sale.vendor_id === member.id
    : sale.operator_username
      ? sale.operator_username === member.username
      : sale.operator_id === member.id

/** The rows of one month: who works here, who sold something in it and who had a goal for it. */
export function monthRows(
  month: string,
  visible: readonly Member[],
  members: readonly Member[],
  goals: GoalStore,
  sales: readonly SoldBy[],
): TeamRow[] {
  return visible.flatMap((member): TeamRow[] => {
    const own = sales.filter(soldBy(member))
    const amount = roundCurrency(own.reduce((sum, { total }) => sum + total, 0))
    const orders = own.reduce((sum, row) => sum + row.sales, 0)
    const saved = goalOf(goals, month, member.key)
    if (member.active !== 1 && !orders && !saved) return []
    const vendorsOwn = member.vendor && month === currentMonth() ? vendorGoal(member.vendor) : noGoal
    const goal = saved ?? vendorsOwn
    const linkedVendorKey = member.kind === 'user' ? linkOf(goals, member.username) : ''
    return [
      {
        ...withoutVendorRow(member),
        amount,
        orders,
        configured: !!saved,
        linkedVendorKey,
        linkedVendorName: textOf(linkedVendorKey && members.find(({ key }) => key === linkedVendorKey)?.name),
        goal,
        ...score({ amount, orders }, goal),
      },
    ]
  })
}
