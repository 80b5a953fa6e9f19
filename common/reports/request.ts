import type { WorkShiftCode } from '../people/work-shifts'

/** How a report narrows what it reads. An empty list leaves nobody out. */
export type ReportFilters = {
  operatorNames?: readonly string[]
  workShifts?: readonly string[]
  cashDevices?: readonly string[]
}

export type ReportPeriod = {
  /** Days of the shop, both included: "2026-03-01". */
  dateFrom?: string
  dateTo?: string
}

/** What "reports:run" is asked. Every field may be missing or nonsense: `reportScope` reads it. */
export type ReportRequest = ReportPeriod &
  ReportFilters & {
    /** A type of common/reports/types; anything else is read as "finance". Without one: "sales". */
    type?: string
    includeExpenses?: boolean
    includeWaste?: boolean
    operatorId?: number
    workShift?: string
    cashDevice?: string
    /** The product or the supplier that a written question is about. */
    entityId?: number
    /** Days without a sale. */
    days?: number
    active?: 'active' | 'inactive' | 'all' | (string & {})
    /** What customers still owe, whatever its day. */
    everyDebt?: boolean
    /** "14:00", on each day of the period. */
    hourFrom?: string
    hourTo?: string
  }

/** A request as it holds: its days are set, its lists are clean. Nothing chosen is 0, '' or an empty list. */
export type ReportScope = {
  start: string
  end: string
  operatorId: number
  workShift: WorkShiftCode | ''
  cashDevice: string
  operatorNames: string[]
  workShifts: WorkShiftCode[]
  cashDevices: string[]
}
