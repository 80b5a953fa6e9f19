import type { StudioOverview, StudioRequest } from '../../../common/reports/studio'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { askAgain } from '../ask-again'
import { type ReportsState, reports, setReports, takeTurn } from '../store'
import { applyPreset, isPeriod } from './period'

/** What the screen asks of the shop's figures. A year has too many movements of money to send them all each time. */
export function studioRequest(): StudioRequest {
  const { dateFrom, dateTo, operatorNames, workShifts, cashDevices, includeExpenses, includeWaste } = reports()
  return {
    dateFrom,
    dateTo,
    operatorNames,
    workShifts,
    cashDevices,
    includeExpenses,
    includeWaste,
    ledgerRows: 500,
  }
}

/** What is known of the shop belongs to the question before: to other days, or to other people. */
export const isFormer = ({
  overview,
  dateFrom,
  dateTo,
  operatorNames,
  workShifts,
  cashDevices,
}: ReportsState): boolean =>
  !!overview &&
  (overview.period.dateFrom !== dateFrom ||
    overview.period.dateTo !== dateTo ||
    String([overview.filters.operatorNames, overview.filters.workShifts, overview.filters.cashDevices]) !==
      String([operatorNames, workShifts, cashDevices]))

/** The shop's figures for the period and the filters as they are now. Quietly: nobody waits for them. */
export async function loadOverview({ quiet = false } = {}): Promise<StudioOverview | null> {
  if (!isPeriod(reports())) return null
  const isLatest = takeTurn('overview')
  if (!quiet) setReports({ overviewLoading: true })
  try {
    const overview = await askAgain(reports().overview, known =>
      rendererApi.invoke('reports:studio-overview', { ...studioRequest(), known }),
    )
    if (isLatest()) {
      const { cashOptions = [], operatorOptions } = overview
      setReports({
        overview,
        overviewAt: new Date(),
        cashOptions,
        ...(operatorOptions?.length && { operatorOptions }),
      })
    }
    return overview
  } catch (failure) {
    if (isLatest() && !quiet) notify(errorMessage(failure), 'error')
    return null
  } finally {
    if (isLatest()) setReports({ overviewLoading: false })
  }
}

/** The shop's day: "Hoje" is another one after midnight, also on a screen that stayed open. */
export async function readBusinessDay(): Promise<void> {
  const { date, timezone } = await rendererApi.invoke('settings:business-clock')
  const { today, preset, ...before } = reports()
  if (date === today && timezone === before.timezone) return
  setReports({ today: date, timezone })
  applyPreset(preset)
}
