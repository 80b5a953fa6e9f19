import type { Fields } from '../../../common/fields'
import type { ReportColumn } from '../../../common/reports/result'
import { formatReportValue } from './values'

/** One cell of a result: its value, or the way to the record that it names. */
export const ReportCell = ({ row, column }: { row: Fields; column: ReportColumn }) =>
  formatReportValue(row[column.key], column.type)
