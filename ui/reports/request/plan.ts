import type { PeriodPreset } from '../store'

/** What was understood of a sentence: it is checked, and may be changed, before anything is opened. */
export type ReportRequestPlan = {
  text: string
  /** The shop's day on which it was asked. */
  today: string
  /** Empty while no report was recognised or chosen. */
  type: string
  /** How the period was named; "custom" for dates. */
  preset: PeriodPreset
  dateFrom: string
  dateTo: string
  /** "14:00", on each day of the period; empty for the whole day. */
  hourFrom: string
  hourTo: string
  /** The product or supplier that it is about: as it was written, and as it was found. */
  entitySearch: string
  entityId: number
  days: number
  active: 'all' | 'active' | 'inactive'
  warnings: string[]
  errors: string[]
}

/** Before anything was written. */
export const emptyPlan = (today: string): ReportRequestPlan => ({
  text: '',
  today,
  type: '',
  preset: 'all',
  dateFrom: today,
  dateTo: today,
  hourFrom: '',
  hourTo: '',
  entitySearch: '',
  entityId: 0,
  days: 30,
  active: 'all',
  warnings: [],
  errors: [],
})
