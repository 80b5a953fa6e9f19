import { storedList } from '../../common/json'
import { getSetting, setSetting } from '../frame/settings'
import { requireOperator } from './operator'
import { currentMonth, teamPerformance } from './performance'

/** Everybody in sight who reached this month's goal. */
export function goalNotices() {
  const { month, rows } = teamPerformance()
  return rows
    .filter(({ reached }) => reached)
    .map(({ key, name, orders, amount, progress }) => ({
      id: `goal-${month}-${key}`,
      category: 'reminder' as const,
      type: 'success' as const,
      title: 'Meta mensal atingida',
      message: `${name}: ${orders} pedidos • R$ ${amount.toFixed(2)} • ${progress}%`,
      route: '/relatorios',
      createdAt: `${month}-01T12:00:00`,
    }))
}

/** Those that this operator has not been told of; each is told once. */
export function newAchievements() {
  const shownKey = `local_team_notices_${requireOperator().username}_${currentMonth()}` as const
  const shown = storedList(getSetting(shownKey))
  const fresh = goalNotices().filter(({ id }) => !shown.includes(id))
  if (fresh.length) setSetting(shownKey, JSON.stringify([...shown, ...fresh.map(({ id }) => id)]))
  return fresh
}
