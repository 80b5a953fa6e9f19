import { shiftDate } from '../../../../common/dates'
import { inPieces, type Work } from '../../../../main/database/in-pieces'
import { statement } from '../../../../main/database/statements'
import { businessDate, now } from '../../../../main/frame/clock'
import { createCompanyGate } from '../../../../main/frame/company-gate'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../../../main/frame/tenant-context'
import { inTurns, withCheck } from '../../../../main/frame/turns'
import { petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import type { NotificationRuleRow } from '../records'
import { queueNotification } from './queue'
import { appointmentReminder, keyOf, type Reminder, vaccinationReminder, wordsOf } from './reminders'
import { channelsOf } from './rules'

export type ScanResult = { ok: true; created: number; checked: number; at: string }

const daysAhead = 7

const oneAtATime = createCompanyGate()

/** Queues what tutors should hear of in the next days. Each is made once, whatever became of it. */
export const scanReminders = (): Promise<ScanResult> =>
  oneAtATime(async () => {
    const company = tenantRequestContext()
    const found = await inTurns(withCheck(queueDue(), () => assertTenantRequestContext(company)))
    petshopChanged('da varredura de lembretes Pet Shop')
    return { ok: true, ...found, at: now() }
  })

function* queueDue(): Work<{ created: number; checked: number }> {
  const { db } = state
  const today = businessDate()
  const soon = shiftDate(today, daysAhead)
  const company = petshopCompany().name
  const rules = new Map(
    statement<NotificationRuleRow>(db, 'SELECT * FROM petshop_notification_rules WHERE enabled = 1')
      .all()
      .map(rule => [rule.event_code, rule]),
  )
  let created = 0
  let checked = 0

  /** One message for each way to the tutor. */
  function remind(reminder: Reminder | undefined): void {
    if (!reminder) return
    checked += 1
    const { event, entityType, due, title, category } = reminder
    const rule = rules.get(event)
    if (!rule) return
    for (const channel of channelsOf(rule)) {
      const dedupeKey = keyOf(reminder, channel)
      const { isNew } = queueNotification(
        {
          eventCode: event,
          entityType,
          entityId: due.sync_uuid,
          customerId: due.customer_id,
          petId: due.pet_id,
          channel,
          title,
          message: wordsOf(reminder, rule, company),
          dedupeKey,
          metadata: { category },
        },
        uuidOf(dedupeKey),
      )
      if (isNew) created += 1
    }
  }

  const vaccinations = statement<number>(
    db,
    `SELECT id FROM petshop_vaccinations WHERE next_due_date <> '' AND next_due_date <= ? AND status <> 'cancelled'`,
  )
  yield* inPieces(db, vaccinations.pluck().all(soon), id => remind(vaccinationReminder(id, today)))
  yield

  const appointments = statement<number>(
    db,
    `SELECT id FROM petshop_appointments WHERE starts_at >= ? AND starts_at < ? AND status IN ('scheduled', 'confirmed')`,
  )
  yield* inPieces(db, appointments.pluck().all(today, shiftDate(soon, 1)), id => remind(appointmentReminder(id, today)))
  return { created, checked }
}

/** The same name for the same reminder, whoever makes it. */
const uuidOf = (key: string): string => sha256(key).replace(/^(.{8})(.{4})(.{3})(.{3})(.{12}).*$/, '$1-$2-4$3-a$4-$5')
