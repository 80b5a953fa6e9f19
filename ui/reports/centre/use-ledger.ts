import { useEffect, useState } from 'react'
import type { StudioLedgerEntry, StudioOverview } from '../../../common/reports/studio'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { studioRequest } from '../frame/overview'
import { askWholeOverview } from './general/ask-general-report'

/** A ledger of this length is of a year: it is fetched for each question, not again for each sale. */
const long = 20_000

/**
 * Every movement of money of the period. The screen's figures come with the latest of them alone, which are nearly all
 * sales: what was taken out lies behind. Undefined while they are on their way.
 */
export function useLedger(of: StudioOverview): readonly StudioLedgerEntry[] | undefined {
  const [found, setFound] = useState<{ asked: string; ledger: StudioLedgerEntry[] }>()
  const whole = of.ledger.length < (studioRequest().ledgerRows ?? 0)
  const asked = JSON.stringify([of.period, of.filters])
  const kept = found?.asked === asked ? found.ledger : undefined
  const isLong = (kept?.length ?? 0) > long
  useEffect(() => {
    if (whole || isLong) return
    let gone = false
    const { dateFrom, dateTo } = of.period
    const { operatorNames, workShifts, cashDevices } = of.filters
    // Of the figures that stand there: somebody may have chosen other days meanwhile, and go back to these.
    askWholeOverview({ dateFrom, dateTo, operatorNames, workShifts, cashDevices }).then(
      ({ ledger }) => gone || setFound({ asked, ledger }),
      failure => gone || notify(errorMessage(failure), 'error'),
    )
    return () => {
      gone = true
    }
  }, [of, whole, asked, isLong])
  return whole ? of.ledger : kept
}
