import type { FinanceMovement } from '../../../common/finance/dashboard'
import { refundCategory } from '../../credit/cancellation/cancel-debts'
import { statement } from '../../database/statements'
import { businessInstants } from '../../frame/clock'
import { state } from '../../frame/state'
import { dayOf, entry } from './movements'

/*
 * What came in for a debt is the customer's again as soon as its sale is cancelled. So it lowers the result on that day, and
 * the money that leaves later changes nothing any more.
 */

export const isRefund = ({ category }: FinanceMovement): boolean => category === refundCategory

/** One that was cancelled or deleted gives back no more than what was paid of it. */
const givenUp = "(a.status = 'cancelled' OR COALESCE(a.deleted_at, '') <> '')"
const owedBack = `SELECT ${entry}, NULL AS payment_id, iif(${givenUp}, a.paid_amount, a.amount) AS paid_amount,
    a.payment_method, '' AS payment_note, a.created_at AS movement_created_at, '' AS authorized_by_name, 0 AS in_sales,
    NOT ${givenUp} AND a.paid_amount < a.amount AS is_owed
  FROM finance_report_accounts a
  WHERE a.type = 'payable' AND a.category = @refundCategory AND a.created_at >= @from AND a.created_at < @until`

/** What was written down in these days to be given back. */
export const refundsOf = (dateFrom: string, dateTo: string): FinanceMovement[] =>
  statement<Omit<FinanceMovement, 'movement_date'>>(state.db, owedBack)
    .all({ ...businessInstants(dateFrom, dateTo), refundCategory })
    .filter(({ paid_amount }) => paid_amount > 0)
    .map(refund => ({ ...refund, movement_date: dayOf(refund.movement_created_at) }))
