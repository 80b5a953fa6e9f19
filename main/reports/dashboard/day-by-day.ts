import { shiftDate } from '../../../common/dates'
import type { DayFigures } from '../../../common/reports/dashboard'
import { during, salesFigures } from './figures'
import type { DayOfSales } from './history'

const daysBack = 30

/** What each of the last days came to. As in the reports, a closed shop's Sunday is no day. */
export const dayByDay = (history: readonly DayOfSales[], lastDay: string): DayFigures[] =>
  Array.from({ length: daysBack }, (_, at) => shiftDate(lastDay, at + 1 - daysBack))
    .map(day => ({ day, ...salesFigures(during(history, { from: day, to: day })) }))
    .filter(({ sale_count }) => sale_count > 0)
