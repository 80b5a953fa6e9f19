/*
 * Sums up a period of the pet shop: appointments by state, service and professional, products sold
 * for animals, and fiscal documents. The appointments are read once as small groups, from which
 * the totals and both rankings are added up here; the other figures are single rows from queries
 * of their own. All queries share one set of dates, in which local days and exact instants are
 * kept apart because the tables store their times differently.
 */
import { shiftDate, wholeDate } from '../../../../common/dates'
import { type Fields, textOf } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { businessDate, businessInstants } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { isKept } from '../frame/kept'
import { soldToPets } from './sold-to-pets'

type Visits = {
  appointments: number
  pets_served: number
  /**
   * Taken from completed appointments alone.
   */
  scheduled_revenue: number
  /** Nothing where nobody had an appointment. */
  completed: number | null
  cancelled: number | null
  no_show: number | null
}
type Sold = { sales_revenue: number; sales: number; pets: number }
type Notes = {
  fiscal_authorized: number
  fiscal_pending: number
  fiscal_authorized_total: number
  fiscal_pending_total: number
}

export type PetReport = {
  period: { from: string; to: string }
  totals: Visits & Sold & Notes
  byService: { service_name: string; quantity: number; total: number }[]
  professionals: { professional: string; appointments: number; total: number }[]
}

const usualDays = 30
const mostRows = 50

/** What was done for animals in a period, by whom, and what it brought in. */
export function petReport(request: Fields = {}): PetReport {
  const today = businessDate()
  // Without a usable start the period begins 30 days before today, not before `to`: on 31 March
  // that is 1 March. Both ends belong to the period.
  const from = wholeDate(textOf(request.from) || request.dateFrom) || shiftDate(today, -usualDays)
  const to = wholeDate(textOf(request.to) || request.dateTo) || today
  const instants = businessInstants(from, to)
  // `after` is the day following the last one, so a visit late on the last day still lies below
  // it. `since` and `until` bound the fiscal documents, which are picked by the instant they were
  // created.
  const days = { from, to, after: shiftDate(to, 1), since: instants.from, until: instants.until }
  // For aggregates without GROUP BY, which give one row even in an empty period.
  const one = <Row>(sql: string) => statement<Row>(state.db, sql).get(days)!
  const groups = statement<Group>(state.db, visits).all(days)
  const done = groups.filter(({ status }) => status === 'completed')
  return {
    period: { from, to },
    totals: { ...visitsIn(groups), ...one<{ pets_served: number }>(served), ...one<Sold>(sold), ...one<Notes>(notes) },
    byService: sumsOf(done, ({ service_name }) => service_name).map(([service_name, sum]) => ({
      service_name,
      quantity: sum.count,
      total: sum.total,
    })),
    professionals: sumsOf(done, ({ professional }) => professional).map(([professional, sum]) => ({
      professional,
      appointments: sum.count,
      total: sum.total,
    })),
  }
}

type Sum = { count: number; total: number }
type Group = Sum & { status: string; service_name: string; professional: string }

/**
 * Groups of 3 completed and 1 cancelled give 4 appointments and 0 for no_show. Without any
 * appointment the three states are null instead, so "none missed" differs from "nothing to count".
 */
function visitsIn(groups: readonly Group[]): Omit<Visits, 'pets_served'> {
  const appointments = groups.reduce((sum, { count }) => sum + count, 0)
  const of = (wanted: string) => groups.filter(({ status }) => status === wanted)
  const count = (wanted: string) => (appointments ? of(wanted).reduce((sum, { count }) => sum + count, 0) : null)
  return {
    appointments,
    scheduled_revenue: of('completed').reduce((sum, { total }) => sum + total, 0),
    completed: count('completed'),
    cancelled: count('cancelled'),
    no_show: count('no_show'),
  }
}

/** What brought in most first. */
function sumsOf(groups: readonly Group[], nameOf: (group: Group) => string): [name: string, sum: Sum][] {
  // Groups differ in more than the name asked for, so they are added up again: one professional
  // with 2 baths for 100 and 1 cut for 80 gets 3 and 180.
  const sums = new Map<string, Sum>()
  for (const group of groups) {
    const sum = sums.get(nameOf(group)) ?? { count: 0, total: 0 }
    sums.set(nameOf(group), { count: sum.count + group.count, total: sum.total + group.total })
  }
  // Sorted before it is cut, so the rows dropped are those with the smallest totals.
  return [...sums].sort(([, one], [, other]) => other.total - one.total).slice(0, mostRows)
}

const inPeriod = `petshop_appointments WHERE starts_at >= @from AND starts_at < @after AND ${isKept()}`

/**
 * Grouping comes first, so a professional's name is looked up once for each group and not for each
 * appointment. The user's present name wins over the one stored with the visit. GROUP BY goes by
 * position: moving a column of the inner SELECT changes the groups.
 */
const visits = `SELECT status, service_name, count, total,
    COALESCE((SELECT name FROM users WHERE id = professional_id), NULLIF(professional_name, ''), 'Não informado')
      AS professional
  FROM (SELECT status, service_name, professional_id, professional_name, COUNT(*) AS count, TOTAL(total) AS total
    FROM ${inPeriod} GROUP BY 1, 2, 3, 4)`

/**
 * Counted apart because distinct pets cannot be added up over groups: one that came for a bath and
 * a cut would count twice.
 */
const served = `SELECT COUNT(DISTINCT pet_id) AS pets_served FROM ${inPeriod}`

/**
 * A sale with three linked lines adds three amounts but counts as one sale.
 */
const sold = `SELECT TOTAL(i.total) AS sales_revenue, COUNT(DISTINCT l.sale_id) AS sales, COUNT(DISTINCT l.pet_id) AS pets
  FROM ${soldToPets('BETWEEN @from AND @to')}`

const issued = "status IN ('authorized', 'issued')"
/**
 * Any other state counts as pending, and a cancelled document is in neither sum.
 */
const awaited = "status NOT IN ('authorized', 'issued', 'cancelled')"

const notes = `SELECT COUNT(*) FILTER (WHERE ${issued}) AS fiscal_authorized,
    COUNT(*) FILTER (WHERE ${awaited}) AS fiscal_pending, TOTAL(amount) FILTER (WHERE ${issued}) AS fiscal_authorized_total,
    TOTAL(amount) FILTER (WHERE ${awaited}) AS fiscal_pending_total
  FROM petshop_fiscal_pending WHERE created_at >= @since AND created_at < @until`
