import { useState } from 'react'
import { businessTimestampParts } from '../../../common/dates'
import { comingUp } from '../../shell/double-press'
import { useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'

/** Goods that arrive today, by the shop's clock and not by that of the computer. */
export function useArrival() {
  const { operator } = useShell('operator')
  const { busy, run, failure } = useRun()
  const [shown] = useState(() => ({
    isNew: comingUp(),
    today: businessTimestampParts(Date.now(), operator.companyProfile.timezone).date,
  }))
  return {
    today: shown.today,
    busy,
    failure,
    run(receive: () => Promise<void>) {
      // The second half of a double press on the list's corner confirms nothing that nobody has read.
      if (!shown.isNew()) run('receive', receive)
    },
  }
}
