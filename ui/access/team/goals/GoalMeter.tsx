import { currency } from '../../../../common/money'
import type { TeamRow } from '../../../../common/people/team-goals'

/** A bar as far as the goal is reached, and under it what that means. */
export function GoalMeter({ row: { name, amount, orders, goal, progress } }: { row: TeamRow }) {
  const parts = [
    goal.amount > 0 && `${currency(amount)} de ${currency(goal.amount)}`,
    goal.orders > 0 && `${orders} de ${goal.orders} pedidos`,
  ].filter(Boolean)
  return (
    <div className="goal-meter">
      <progress aria-label={`Meta de ${name}`} max={100} value={Math.min(100, progress)} />
      <small className="quiet">{parts.join(' · ') || 'Sem meta definida'}</small>
    </div>
  )
}
