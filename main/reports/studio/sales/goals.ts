/*
 * Measures the revenue of a day-by-day history against four targets from the settings. Each goal
 * runs from the start of its day, week, month or year up to the same `end`, so the periods
 * overlap. The history passed in has to reach back to 1 January of that year, or the yearly sum
 * falls short.
 */
import { shiftDate } from '../../../../common/dates'
import { positive } from '../../../../common/fields'
import type { StudioGoal } from '../../../../common/reports/studio'
import type { SettingKey } from '../../../../common/settings/table'
import { getSetting } from '../../../frame/settings'
import { type DayOfHistory, sumsBetween } from './history'

/** How far the whole shop has come by a day, whomever the request is about. */
export function storeGoals(history: readonly DayOfHistory[], end: string): StudioGoal[] {
  // Sunday comes as 0 and is made 7, so that weeks begin on Monday: a Wednesday is 3 and goes back
  // 2 days, a Sunday goes back 6.
  const weekday = new Date(`${end}T12:00:00Z`).getUTCDay() || 7
  const goal = (key: StudioGoal['key'], label: string, start: string, setting: SettingKey): StudioGoal => {
    const target = positive(getSetting(setting))
    const actual = sumsBetween(history, start, end).revenue
    // With a target of 0 the progress stays 0 instead of dividing by zero, and the goal never
    // counts as reached. The 0.004 forgives a float sum a hair below the target, but not a missing
    // cent.
    return {
      key,
      label,
      start,
      end,
      target,
      actual,
      remaining: Math.max(0, target - actual),
      progressPercent: target && Math.max(0, (actual / target) * 100),
      reached: target > 0 && actual + 0.004 >= target,
    }
  }
  return [
    goal('daily', 'Meta diária', end, 'sale_goal_daily'),
    goal('weekly', 'Meta semanal', shiftDate(end, 1 - weekday), 'sale_goal_weekly'),
    goal('monthly', 'Meta mensal', `${end.slice(0, 7)}-01`, 'sale_goal_monthly'),
    goal('yearly', 'Meta anual', `${end.slice(0, 4)}-01-01`, 'sale_goal_yearly'),
  ]
}
