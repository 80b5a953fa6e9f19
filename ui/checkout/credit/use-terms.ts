import { useEffect, useMemo, useRef, useState } from 'react'
import { buildInstallmentSchedule } from './schedule'
import { type CreditDefaults, startingTerms, type WorkingTerms, withDefaults } from './terms'

/** The terms as the operator changes them, and what they come to. */
export function useTerms(defaults: CreditDefaults, total: number, fixedPrices: boolean) {
  const [terms, setTerms] = useState(() => startingTerms(defaults, fixedPrices))
  const edited = useRef(new Set<string>())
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
