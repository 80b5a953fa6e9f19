import type { ReportValueType } from '../../../common/reports/result'
import { moneyText } from '../../shell/kit/fields/money-text'
import { formatQuantity3 } from '../../shell/tables/formats'

/** A value of a report as it is read on the screen, in a column of this type. */
export function formatReportValue(value: unknown, type?: ReportValueType): string {
  if (value === null || value === undefined) return '—'
  if (type === 'money') return moneyText(Number(value))
  if (type === 'number') return formatQuantity3(value)
  return String(value)
}
