import { textOf } from '../../../../common/fields'
import type { ReportChartPoint } from '../../../../common/reports/result'

const moment = /^(\d{4}-\d{2}(-\d{2})?|\d{2}\/\d{2}(\/\d{4})?|\d{1,2}(:\d{2}|h))$/

/** Days, months and hours follow each other and make a line. Anything else is compared, bar by bar. */
export const isOverTime = (points: readonly ReportChartPoint[]): boolean =>
  points.length > 1 && points.every(({ label, date }) => moment.test(textOf(label ?? date)))
