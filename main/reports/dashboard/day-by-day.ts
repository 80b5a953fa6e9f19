import { shiftDate } from '../../../common/dates'
import type { DayFigures } from '../../../common/reports/dashboard'
import { during, salesFigures } from './figures'
import type { Sold } from './sold'

const shown = 30

/** What each of the last days came to, from the first on which anything was sold. */
export function dayByDay(recognised: readonly Sold[], lastDay: string): DayFigures[] {
  const days = Array.from({ length: shown }, (_, at) => {
    const day = shiftDate(lastDay, at + 1 - shown)
    return { day, ...salesFigures(during(recognised, { from: day, to: day })) }
  })
  const first = days.findIndex(({ sale_count }) => sale_count > 0)
  return first < 0 ? [] : days.slice(first)
}
