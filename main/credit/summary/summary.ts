import { shiftDate } from '../../../common/dates'
import { idOf, numberOf } from '../../../common/fields'
import { unifiedFinance } from '../../finance/ledger/unified'
import { businessDate } from '../../frame/clock'
import { getSetting } from '../../frame/settings'
import { creditLateInterestSettingsData } from '../late-interest/rule'
import { creditStatusRefresh } from '../status-refresh'
import { creditCustomerSummary, creditTotals } from './figures'
import { creditSummaryRows } from './rows'
import type { CreditSummary, CreditSummaryQuery } from './types'

/** What customers owe the shop: the installments that a query finds, and the sums of all. */
export function creditSummaryData(query: CreditSummaryQuery = {}): CreditSummary {
  const { today, soon, totals } = creditFigures()
  const customerId = idOf(query.customerId)
  return {
    rows: creditSummaryRows(query, today, soon),
    customerSummary: customerId ? creditCustomerSummary(customerId, today) : null,
    totals,
    today,
    soon,
    lateInterest: creditLateInterestSettingsData(),
  }
}

/** The sums alone, as they stand today. */
export function creditFigures() {
  unifiedFinance()
  creditStatusRefresh()
  const { today, soon } = creditDays()
  return { today, soon, totals: creditTotals(today, soon) }
}

/** Today, and the last day on which a debt is due soon. */
export function creditDays() {
  const today = businessDate()
  return { today, soon: shiftDate(today, numberOf(getSetting('credit_reminder_days')) || 3) }
}
