/*
 * Stores one person's goal for one month and, if asked, the vendor linked to an employee, then
 * returns that month read afresh. Everything is checked and put together in memory first; only
 * then are the goals and the audit entry written in one transaction.
 */
import { monthRange } from '../../common/people/team-goals'
import { audit } from '../frame/audit'
import { state } from '../frame/state'
import { storedGoals, storeGoals } from './goal-store'
import { normalizeGoal } from './goals'
import { teamMembers } from './members'
import { activeVendor, teamPerformance } from './performance'

export type GoalRequest = {
  month: string
  key: string
  goal: unknown
  /** For an employee: the vendor who is credited with their sales; an empty text for nobody. */
  linkedVendorKey?: string
}

export function saveGoal(request: GoalRequest) {
  const { month, key, goal, linkedVendorKey } = request
  monthRange(month)
  const members = teamMembers()
  const member = members.find(person => person.key === key)
  if (!member) throw new Error('Cadastro não encontrado.')
  const next = normalizeGoal(goal)
  const goals = storedGoals()

  // Undefined leaves the link as it is, while an empty text removes it.
  if (linkedVendorKey !== undefined) {
    if (!member.username) throw new Error('Vincule o vendedor a um funcionário.')
    if (linkedVendorKey && !activeVendor(members, linkedVendorKey)) throw new Error('Selecione um vendedor ativo.')
    const { [member.username]: _, ...others } = goals.links
    goals.links = linkedVendorKey ? { ...others, [member.username]: linkedVendorKey } : others
  }
  // Copies the other months and the other people's goals of this month; only this key is replaced.
  goals.months = { ...goals.months, [month]: { ...goals.months[month], [key]: next } }

  // If the audit entry throws, the goals are rolled back with it.
  state.db
    .transaction(() => {
      storeGoals(goals)
      audit(state.currentOperator?.id, 'team.monthly_goal_saved', { month, key, goal, linkedVendorKey })
    })
    .immediate()
  return teamPerformance({ month })
}
