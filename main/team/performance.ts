import { textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { canViewManagementFinancials, isLoggedOwnerAdmin } from '../../common/people/roles'
import { type MonthlyGoal, monthRange, type TeamRow } from '../../common/people/team-goals'
import { allRegisters } from '../../common/reports/reach'
import { companyReach } from '../computer/register'
import { businessDate } from '../frame/clock'
import { state } from '../frame/state'
import { type GoalStore, goalOf, linkOf, storedGoals, storeGoals } from './goal-store'
import { noGoal, score } from './goals'
import { isTerminal, type Member, teamMembers, type VendorRow, withoutVendorRow } from './members'
import { requireOperator } from './operator'
import { creditedReach, creditedSales, type SoldBy, salesOf } from './sold'

const rule =
  'Venda concluída ou a prazo conta uma vez. Cancelamentos e recebimentos de dívidas não somam pedidos. O bônus exige todas as metas configuradas e é apenas previsto, sem lançamento financeiro.'

export const currentMonth = (): string => businessDate().slice(0, 7)

/** The month of everybody whom this operator may see: the management sees all, the others themselves. */
export function teamPerformance({ month = currentMonth() }: { month?: string } = {}) {
  const operator = requireOperator()
  const { members, goals, sales, rowsOf } = readMonth(month)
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
    scope: scopeText(companyReach()),
    vendorScope: scopeText(creditedReach(sales)),
    rule,
  }
}

function scopeText(reach: string): string {
  if (isTerminal()) return 'Vendas disponíveis neste caixa. Consulte o Host para a equipe completa.'
  return reach === allRegisters ? 'Vendas registradas e sincronizadas neste Host.' : `${reach}.`
}

/** What one counts for goals, by vendor, or by whoever sold it. */
type Counted = Omit<SoldBy, 'month'>

function readMonth(month: string, sold?: readonly Counted[]) {
  const { first, last } = monthRange(month)
  const members = teamMembers()
  const goals = withVendorGoals(storedGoals(), members)
  const sales = sold ?? salesOf(first, last)
  const rowsOf = (people: readonly Member[]) => monthRows(month, people, members, goals, sales)
  return { members, goals, sales, rowsOf }
}

/** The month of every vendor, for those who may see them all, whoever they are in the team. */
export function vendorRows(month: string, sold?: readonly Counted[]): TeamRow[] {
  const { members, rowsOf } = readMonth(month, sold)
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
  // Within a report nothing is written: whoever asks next outside of one notes them.
  if (!state.db.readonly) storeGoals(next)
  return next
}

const vendorGoal = (vendor: VendorRow): MonthlyGoal => ({
  amount: vendor.goal_amount,
  orders: 0,
  bonusEnabled: vendor.goal_bonus_enabled === 1,
  bonusType: vendor.goal_bonus_type === 'percent' ? 'percent' : 'fixed',
  bonus: vendor.goal_bonus_value,
})

/** The rows of one month: who works here, who sold something in it and who had a goal for it. */
export function monthRows(
  month: string,
  visible: readonly Member[],
  members: readonly Member[],
  goals: GoalStore,
  sales: readonly Counted[],
): TeamRow[] {
  const credited = creditedSales(sales)
  return visible.flatMap((member): TeamRow[] => {
    const own =
      member.kind === 'vendor'
        ? credited.filter(sale => sale.vendor_id === member.id)
        : sales.filter(sale => sale.username === member.username)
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
