/*
 * Receives the requests for reports and sends each to the place that can answer it. Management
 * rights are checked first, then delivery reports go to the cloud, and all others are prepared if
 * needed and handed to answerBeside.
 */
import type { ReportRequest } from '../../../common/reports/request'
import { isDeliveryReport } from '../../../common/reports/types'
import { byOperator } from '../../access/guards'
import { assertCurrentOperatorManagement } from '../../access/rights'
import { creditStatusRefresh } from '../../credit/status-refresh'
import { readCurrent } from '../../database/caches/read-current'
import { unifiedFinance } from '../../finance/ledger/unified'
import { state } from '../../frame/state'
import { followStock } from '../../stock/purchase-list/automatic'
import { answerBeside, type Known } from '../reading/beside'
import { deliveryReport } from './delivery'

function bringDebtsUpToDate() {
  unifiedFinance()
  creditStatusRefresh()
}

/** What has to be written before a report of this type is read: a report itself writes nothing. */
const preparations: { [type: string]: () => void } = {
  credit: bringDebtsUpToDate,
  finance: bringDebtsUpToDate,
  performance_compare: bringDebtsUpToDate,
  purchase_list: () => readCurrent(state.db, 'the shopping list', followStock),
}

export const reportTypeChannels = byOperator({
  'reports:run': (request: ReportRequest & Known = {}) => {
    // Has to stay first, since the preparations further down write to the database.
    assertCurrentOperatorManagement('abrir os relatórios')
    const type = String(request.type ?? '')
    if (isDeliveryReport(type)) return deliveryReport(type, request)
    // The type comes from the caller, so only own keys count: "toString" would otherwise find an
    // inherited function and call it. The writing must be done before answerBeside reads.
    if (Object.hasOwn(preparations, type)) preparations[type]!()
    return answerBeside('report', request)
  },
})
