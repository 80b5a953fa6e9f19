/*
 * Collects what the shop's start screen shows for the current business day: a row of counts, the
 * day's appointments and the vaccines to remind tutors of. petDashboard works out its dates once
 * and binds them by name to all three queries, so that they agree on what today is. The counts
 * come from one statement of subqueries, put together when the module loads.
 */
import { shiftDate } from '../../../../common/dates'
import { statement } from '../../../../main/database/statements'
import { businessDate } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { type AppointmentListRow, appointmentsWith } from '../agenda/appointments'
import { isKept } from '../frame/kept'
import { remindsOfNobody } from '../messages/reminders'
import { awaitedVaccines } from '../records/pets/awaited-vaccines'
import { soldToPets } from './sold-to-pets'

type PetSummary = {
  tutors: number
  pets: number
  today_appointments: number
  upcoming_appointments: number
  vaccines_due: number
  active_plans: number
  notification_attention: number
  today_revenue: number
}

type VaccineAlert = {
  id: number
  vaccine_name: string
  next_due_date: string
  pet_name: string
  customer_name: string
  whatsapp: string | null
  phone: string | null
}

export type PetDashboard = { summary: PetSummary; appointments: AppointmentListRow[]; alerts: VaccineAlert[] }

/**
 * Cuts both lists but not the counts, which may therefore be higher than the rows shown.
 */
const mostRows = 100

/** Today in the shop: who comes, and which pets need a vaccine within two weeks or should have had it. */
export function petDashboard(): PetDashboard {
  // The upper ends `tomorrow` and `soon` are left out for appointments: on the 10th, the coming
  // ones run from the 10th to the 16th. For vaccines `soon` is included, so one due on the 17th
  // counts.
  const today = businessDate()
  const days = {
    today,
    tomorrow: shiftDate(today, 1),
    soon: shiftDate(today, 7),
    inTwoWeeks: shiftDate(today, 14),
  }
  return {
    summary: statement<PetSummary>(state.db, summary).get(days)!,
    appointments: statement<AppointmentListRow>(
      state.db,
      `${appointmentsWith} WHERE b.starts_at >= @today AND b.starts_at < @tomorrow AND ${isKept('b.')}
       ORDER BY b.starts_at, b.id LIMIT ${mostRows}`,
    ).all(days),
    alerts: statement<VaccineAlert>(
      state.db,
      `SELECT v.id, v.vaccine_name, v.next_due_date, p.name AS pet_name, c.name AS customer_name, c.whatsapp, c.phone
       FROM ${awaitedVaccines} AND v.next_due_date <= @inTwoWeeks
       ORDER BY v.next_due_date, v.id LIMIT ${mostRows}`,
    ).all(days),
  }
}

/**
 * Ends inside a WHERE, so a user of it can add conditions with AND but no join. It has to stand
 * above `summary`, which takes in its text at once.
 */
const activePets = `customer_pets WHERE active = 1 AND ${isKept()}`

/**
 * The count of vaccines looks one week ahead and the alerts two, so they need not match. Cancelled
 * and missed visits are left out of today's count, though the list of the day still has them.
 * TOTAL gives 0 on a day without sales, where SUM would give NULL.
 */
const summary = `SELECT
  (SELECT COUNT(*) FROM customers WHERE COALESCE(active, 1) <> 0 AND ${isKept()}
     AND id IN (SELECT customer_id FROM ${activePets})) AS tutors,
  (SELECT COUNT(*) FROM ${activePets}) AS pets,
  (SELECT COUNT(*) FROM petshop_appointments WHERE starts_at >= @today AND starts_at < @tomorrow
     AND status NOT IN ('cancelled', 'no_show') AND ${isKept()}) AS today_appointments,
  (SELECT COUNT(*) FROM petshop_appointments WHERE starts_at >= @today AND starts_at < @soon
     AND status = 'scheduled' AND ${isKept()}) AS upcoming_appointments,
  (SELECT COUNT(*) FROM ${awaitedVaccines} AND v.next_due_date <= @soon) AS vaccines_due,
  (SELECT COUNT(*) FROM petshop_plan_contracts WHERE status = 'active' AND expires_on >= @today) AS active_plans,
  (SELECT COUNT(*) FROM petshop_notifications WHERE status IN ('pending', 'blocked', 'failed')
     AND NOT (${remindsOfNobody})) AS notification_attention,
  (SELECT TOTAL(i.total) FROM ${soldToPets('= @today')}) AS today_revenue`
