import type { FullDashboard } from '../../../common/reports/dashboard'
import { standing } from '../../credit/receive/details'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { mayBeOpen } from '../indexes'
import { saleSql } from '../reading/scope'
import type { Days } from './days'

const owed = (type: string, when = 'TRUE') =>
  `ROUND(TOTAL(amount - paid_amount) FILTER (WHERE type = '${type}' AND ${when}), 2)`
const ofMonth = 'substr(due_date, 1, 10) BETWEEN @from AND @to'

/** What stands in the ledger as still to be paid, by customers and by the shop. */
export const accountsDue = (month: Days) =>
  statement<Pick<FullDashboard, 'receivable' | 'receivableMonth' | 'payableMonth'>>(
    state.db,
    `SELECT ${owed('receivable')} AS receivable, ${owed('receivable', ofMonth)} AS receivableMonth,
       ${owed('payable', ofMonth)} AS payableMonth
     FROM accounts
     WHERE ${mayBeOpen} AND status IN ('open', 'partial', 'overdue') AND COALESCE(deleted_at, '') = ''`,
  ).get(month)!

type CreditOfDay = Pick<FullDashboard, 'fiadoToday' | 'fiadoCount' | 'creditReceivedToday' | 'creditReceivedTodayCount'>

/** Debts that were made on this day, and what came in of older ones; customers who were deleted since count as well. */
export const creditOfDay = (day: string): CreditOfDay => ({
  ...statement<Pick<CreditOfDay, 'fiadoToday' | 'fiadoCount'>>(
    state.db,
    `SELECT ROUND(TOTAL(debt.total_due), 2) AS fiadoToday, COUNT(*) AS fiadoCount
     FROM finance_report_credit_sales debt
     WHERE debt.status <> 'cancelled' AND debt.sale_id IN (SELECT s.id FROM sales s WHERE ${saleSql.day} = ?)`,
  ).get(day)!,
  ...statement<Pick<CreditOfDay, 'creditReceivedToday' | 'creditReceivedTodayCount'>>(
    state.db,
    `SELECT ROUND(TOTAL(amount), 2) AS creditReceivedToday, COUNT(*) AS creditReceivedTodayCount
     FROM finance_report_credit_payments WHERE payment_date = ? AND ${standing()}`,
  ).get(day)!,
})

/** What the calendar asks for until this time tomorrow. */
export const remindersDue = (): number =>
  statement<{ due: number }>(
    state.db,
    `SELECT COUNT(*) AS due FROM reminders
     WHERE active = 1 AND COALESCE(completed_at, '') = '' AND datetime(due_at) <= datetime(?, '+1 day')`,
  ).get(now())!.due
