import type { ReportRequest } from '../../../common/reports/request'
import type { ReportResult } from '../../../common/reports/result'

/** The answer of any report type. */
export function runReport(_request: ReportRequest): ReportResult {
  // TODO(reports): the report types.
  throw new Error('Os relatórios ainda não estão disponíveis.')
}
