import type {
  BlindCashSession,
  CashSession,
  CashSessionSummary,
  CashSummaryView,
  QuickCashStatus,
} from '../../../common/selling/cash'
import { openCashSessionOf } from '../../shell/layout/shell'
import { firePageEvent } from '../../shell/page-events'

export type CashStatusView = CashSummaryView | QuickCashStatus | null | undefined

/** The session in which this person works now, from the light answer or the full one. */
export const openSessionOf = (status: CashStatusView): CashSession | BlindCashSession | null =>
  openCashSessionOf(status as QuickCashStatus | null | undefined)

/** The figures, for those who may see them and once they are there. */
export const figuresOf = (status: CashStatusView): CashSessionSummary | null =>
  status && !('quick' in status) && !status.restricted ? status : null

/** With what is known of the drawer already: the till sells from that moment on. */
export const cashChanged = (status?: CashStatusView): void => firePageEvent('quorvo:cash-changed', status)
