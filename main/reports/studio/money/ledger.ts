/*
 * Joins the money of all sources into one list, newest first, with the sums of what came in and
 * went out. Each source brings its entries and its own totals; the entries may be cut short, the
 * totals are not. That is why the summary is added up from the totals and not from the list.
 */
import { idOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { StudioLedgerEntry, StudioOverview, StudioRequest } from '../../../../common/reports/studio'
import type { StudioScope } from '../period'
import {
  accountPayments,
  costs,
  drawerMovements,
  keptDownPayments,
  type Money,
  paymentsOfDebts,
  salePayments,
  settledLater,
} from './sources'

/** Whatever came in or went out, the newest first. The sums are of all of it, however many entries were asked for. */
export function ledger(scope: StudioScope, request: StudioRequest): Pick<StudioOverview, 'ledger' | 'ledgerSummary'> {
  // Minus one stands for no limit, and the sources read it the same way.
  const most = request.ledgerRows === undefined ? -1 : idOf(request.ledgerRows)
  const sources: Money[] = [
    salePayments(scope, most),
    keptDownPayments(scope, most),
    settledLater(scope, most),
    paymentsOfDebts(scope, most),
    drawerMovements(scope),
    // What belongs to nobody in particular is nobody's.
    ...(scope.scoped ? [] : [costs(scope, request), accountPayments(scope)]),
  ]
  // Ids come from different tables and can coincide, so the position is part of ledger_id. It
  // therefore changes with the number of rows asked for. The sort is stable: entries of one moment
  // keep the order of the sources.
  const entries = sources
    .flatMap(({ entries }) => entries)
    .map((entry, at): StudioLedgerEntry => ({ ...entry, ledger_id: `${entry.source}-${entry.id}-${at}` }))
    .sort((one, other) => (one.occurred_at > other.occurred_at ? -1 : one.occurred_at < other.occurred_at ? 1 : 0))
  const sum = (direction: 'totalIn' | 'totalOut') =>
    roundCurrency(sources.reduce((total, source) => total + source[direction], 0))
  const [totalIn, totalOut] = [sum('totalIn'), sum('totalOut')]
  // The limit holds for each source by itself, so with 2 rows asked for, the four limited sources
  // can bring eight. The cut has to come after the sort.
  return {
    ledger: most < 0 ? entries : entries.slice(0, most),
    ledgerSummary: { totalIn, totalOut, balance: roundCurrency(totalIn - totalOut) },
  }
}
