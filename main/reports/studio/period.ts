import { daysFromTo, shiftDate } from '../../../common/dates'
import type { ReportScope } from '../../../common/reports/request'
import type { StudioOverview, StudioRequest } from '../../../common/reports/studio'
import { isNarrowed, reportScope } from '../reading/scope'

export type StudioScope = ReportScope & {
  /** As many days right before it. */
  previousFrom: string
  previousTo: string
  days: number
  /** Narrowed to people, shifts or registers: what belongs to nobody in particular is left out. */
  scoped: boolean
}

export function studioScope(request: StudioRequest): StudioScope {
  const asked = reportScope({
    ...request,
    operatorNames: asList(request.operatorNames),
    workShifts: asList(request.workShifts),
    cashDevices: asList(request.cashDevices),
  })
  const [start, end] = [asked.start, asked.end].sort() as [string, string]
  const days = daysFromTo(start, end) + 1
  return {
    ...asked,
    start,
    end,
    days,
    previousFrom: shiftDate(start, -days),
    previousTo: shiftDate(start, -1),
    scoped: isNarrowed(asked),
  }
}

/** Somebody asked for by name alone is a list of one, and never the whole shop. */
const asList = (names: readonly string[] | undefined): string[] => [names ?? []].flat()

export const periodOf = ({ start, end, days, previousFrom, previousTo }: StudioScope): StudioOverview['period'] => ({
  dateFrom: start,
  dateTo: end,
  days,
  previousFrom,
  previousTo,
})

export const filtersOf = (scope: StudioScope): StudioOverview['filters'] => ({
  operatorId: scope.operatorId,
  workShift: scope.workShift,
  cashDevice: scope.cashDevice,
  operatorNames: scope.operatorNames,
  cashDevices: scope.cashDevices,
  workShifts: scope.workShifts,
  scoped: scope.scoped,
})

export const previousScope = (scope: StudioScope): StudioScope => ({
  ...scope,
  start: scope.previousFrom,
  end: scope.previousTo,
})
