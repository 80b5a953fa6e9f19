import { shiftDate } from '../../../common/dates'
import { idOf } from '../../../common/fields'
import { atHostOnly } from '../../finance/ledger/from-host'
import { unifiedFinance } from '../../finance/ledger/unified'
import { businessDate } from '../../frame/clock'
import { creditLateInterestSettingsData } from '../late-interest/rule'
import { debtsOfHost } from '../owner/owner'
import { reminderDays } from '../reminder-days'
import { creditStatusRefresh } from '../status-refresh'
import { creditCustomerSummary, creditOwed, creditTotals, type Owed } from './figures'
import { creditSummaryRows } from './rows'
import type { CreditSummary, CreditSummaryQuery, CreditSummaryRow } from './types'

/** What customers owe the shop: the installments that a query finds, and the sums of all. */
export function creditSummaryData(query: CreditSummaryQuery = {}): CreditSummary {
  const { today, soon, totals } = creditFigures()
  const customerId = idOf(query.customerId)
  return {
    rows: withOwner(creditSummaryRows(query, today, soon)),
    customerSummary: customerId ? creditCustomerSummary(customerId, today) : null,
    totals,
    today,
    soon,
    lateInterest: creditLateInterestSettingsData(),
  }
}

/** Says of each debt that only the Host receives money for why that is so. */
function withOwner(rows: CreditSummaryRow[]): CreditSummaryRow[] {
  const ofHost = debtsOfHost()
  const atHost = atHostOnly()
  return ofHost.size ? rows.map(row => (ofHost.has(row.credit_sale_id) ? { ...row, atHost } : row)) : rows
}

/** The sums alone, as they stand today. */
export function creditFigures() {
  const { today, soon } = broughtUpToDate()
  return { today, soon, totals: creditTotals(today, soon) }
}

/** Only what is owed: the sums of all the years take longer, and a till may be in the middle of a sale. */
export function creditOwedNow(): Owed {
  const { today, soon } = broughtUpToDate()
  return creditOwed(today, soon)
}

function broughtUpToDate() {
  unifiedFinance()
  creditStatusRefresh()
  return creditDays()
}

/** Today, and the last day on which a debt is due soon. */
export function creditDays() {
  const today = businessDate()
  return { today, soon: shiftDate(today, reminderDays()) }
}
