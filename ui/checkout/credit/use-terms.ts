import { useEffect, useMemo, useRef, useState } from 'react'
import type { CreditTerms } from '../../../common/selling/sale'
import { buildInstallmentSchedule } from './schedule'
import { type CreditDefaults, startingTerms, type WorkingTerms, withDefaults } from './terms'

/** The terms as the operator changes them, and what they come to. What was agreed before goes on from there. */
export function useTerms(defaults: CreditDefaults, total: number, fixedPrices: boolean, before: CreditTerms | null) {
  const [terms, setTerms] = useState(() => startingTerms(defaults, fixedPrices, before))
  const edited = useRef(new Set(Object.keys(before ?? {})))
  useEffect(
    () => setTerms(known => withDefaults(known, defaults, edited.current, fixedPrices)),
    [defaults, fixedPrices],
  )

  const { installments, interestPercent, interestMode, firstDueDate, installmentDueDates, dueDays } = terms
  const schedule = useMemo(
    () =>
      buildInstallmentSchedule({
        principal: total,
        installments,
        interestPercent,
        interestMode,
        firstDueDate,
        dueDates: installmentDueDates,
        intervalDays: dueDays || 30,
      }),
    [total, installments, interestPercent, interestMode, firstDueDate, installmentDueDates, dueDays],
  )

  function edit(change: Partial<WorkingTerms>) {
    for (const field of Object.keys(change)) edited.current.add(field)
    setTerms(known => ({ ...known, ...change }))
  }
  return { terms, schedule, edit }
}
