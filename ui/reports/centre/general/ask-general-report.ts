import type { StudioOverview, StudioRequest } from '../../../../common/reports/studio'
import { rendererApi } from '../../../shell/client'
import { studioRequest } from '../../frame/overview'
import { reports } from '../../store'
import { buildGeneralReport, type GeneralResult } from './build'

/** The shop's figures with every movement of money: for what lists them all, or adds them up. */
export function askWholeOverview(other: StudioRequest = {}): Promise<StudioOverview> {
  const { ledgerRows, ...request } = studioRequest()
  return rendererApi.invoke('reports:studio-overview', { ...request, ...other })
}

/** As it is put together now. Only the statement needs all the movements. */
export async function askGeneralReport(): Promise<GeneralResult> {
  const overview =
    reports().generalMode === 'cashflow'
      ? await askWholeOverview()
      : await rendererApi.invoke('reports:studio-overview', studioRequest())
  return buildGeneralReport(overview, reports())
}
