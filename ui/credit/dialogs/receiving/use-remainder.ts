import { useState } from 'react'
import { shiftDate } from '../../../../common/dates'
import type { ResultOf } from '../../../../main/program/channels'
import { todayLocal } from '../../../shell/words/dates'
import { balanceOf, type Debt, type Installment } from '../use-debt'
import type { Remainder } from './figures'

export type CreditDefaults = ResultOf<'credit:defaults'>

/** How the rest of an installment is paid, as the shop usually agrees it, until somebody changes that. */
export function useRemainder({ credit, installments }: Debt, paid: Installment, defaults?: CreditDefaults) {
  const withInterest = credit.source !== 'imported'
  const [terms, setTerms] = useState<Remainder & { firstDueDate: string }>(() => {
    const later = installments.filter(
      other => other.installment_number > paid.installment_number && balanceOf(other) > 0,
    )
    const usual = shiftDate(todayLocal(), defaults?.dueDays || 30)
    return {
      count: Math.min(36, later.length || defaults?.installments || 1),
      percent: withInterest ? (defaults?.interestPercent ?? credit.interest_percent) : 0,
      mode: defaults?.interestMode ?? 'monthly',
      // What was agreed is kept, unless that day has come.
      firstDueDate: later[0] && later[0].due_date > todayLocal() ? later[0].due_date : usual,
    }
  })
  return {
    terms,
    withInterest,
    edit: (change: Partial<typeof terms>) => setTerms(known => ({ ...known, ...change })),
  }
}
export type RemainderState = ReturnType<typeof useRemainder>
