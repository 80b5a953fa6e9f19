import { parseDateOnly, shiftDate } from '../../../common/dates'
import { numberOf, positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import {
  creditInstallments,
  creditInterest,
  type Installment,
  installmentDates,
} from '../../../common/pricing/installments'
import { todayLocal } from '../../shell/words/dates'

export type ScheduleRequest = {
  principal?: unknown
  installments?: unknown
  interestPercent?: unknown
  interestMode?: string
  firstDueDate?: unknown
  /** Days between two installments; without any they fall on the same day of each month. */
  intervalDays?: unknown
  /** Dates chosen by hand, each in the place of its installment. */
  dueDates?: readonly unknown[]
}

export type InstallmentSchedule = { rows: Installment[]; interestAmount: number; totalDue: number }

/** How a debt is paid off, by the arithmetic with which it is stored. */
export function buildInstallmentSchedule(asked: ScheduleRequest = {}): InstallmentSchedule {
  const { interestMode = 'monthly', dueDates = [] } = asked
  const count = Math.min(36, Math.max(1, Math.trunc(numberOf(asked.installments)) || 1))
  const principal = roundCurrency(positive(asked.principal))
  const percent = Math.min(100, positive(asked.interestPercent))
  const interestAmount = creditInterest(principal, percent, interestMode, count)
  const first = parseDateOnly(asked.firstDueDate) || shiftDate(todayLocal(), 30)
  const dates = installmentDates(first, count, asked.intervalDays).map(
    (date, index) => parseDateOnly(dueDates[index]) || date,
  )
  return {
    rows: creditInstallments(principal, interestAmount, dates),
    interestAmount,
    totalDue: roundCurrency(principal + interestAmount),
  }
}
