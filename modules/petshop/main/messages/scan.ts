/*
 * Finds vaccinations and appointments that call for a reminder and queues one notification for
 * each channel of the matching active rule. queueDue first collects bare ids, then reads and
 * queues the records in pieces, giving way to other work in between. Rules and company name are
 * read once at the start and hold for the whole scan. A key made from reminder and channel
 * identifies each message, so a later scan that meets it again counts the reminder as checked but
 * not as created.
 */
import { shiftDate } from '../../../../common/dates'
import { inPieces } from '../../../../main/database/in-pieces'
import { statement } from '../../../../main/database/statements'
import { WriteAheadLog } from '../../../../main/database/write-ahead-log'
import { businessDate, now } from '../../../../main/frame/clock'
import { createCompanyGate } from '../../../../main/frame/company-gate'
import { sha256 } from '../../../../main/frame/sha256'
import { state } from '../../../../main/frame/state'
import {
  assertTenantRequestContext,
  type TenantRequestContext,
  tenantRequestContext,
} from '../../../../main/frame/tenant-context'
import { inTurns, withCheck } from '../../../../main/frame/turns'
import { petshopChanged } from '../frame/changed'
import { petshopCompany } from '../frame/company'
import type { NotificationRuleRow } from '../records'
import { queueNotification } from './queue'
import { appointmentReminder, keyOf, type Reminder, vaccinationReminder, wordsOf } from './reminders'
import { channelsOf } from './rules'

/**
 * The two count different things: checked counts reminders, created counts new messages. One
 * reminder that goes out over two channels for the first time adds 1 to checked and 2 to created.
 */
type Queued = { created: number; checked: number }
export type ScanResult = { ok: true; at: string } & Queued

const daysAhead = 7

const oneAtATime = createCompanyGate()

/** Queues what tutors should hear of in the next days. Each is made once, whatever became of it. */
export const scanReminders = (): Promise<ScanResult> =>
  oneAtATime(async () => {
    // The company is taken before the first wait and handed on, so that queueDue can compare it
    // with the current one later.
    const queued = await queueDue(tenantRequestContext())
    petshopChanged('da varredura de lembretes Pet Shop')
    return { ok: true, ...queued, at: now() }
  })

/** So many may be written before the database's log is moved. */
const atOnce = 500

async function queueDue(context: TenantRequestContext): Promise<Queued> {
  const { db } = state
  const queued = { created: 0, checked: 0 }
  const queue = queueWith(activeRules())
  const due = whatIsDue(businessDate())
  // Up to 500 reminders fit into one piece and need no log handling; from 501 on the log is moved
  // after each piece.
  const log = due.length > atOnce ? new WriteAheadLog(db) : null
  try {
    // With 1200 due reminders this runs three times, for 500, 500 and 200.
    for (let next = 0; next < due.length; next += atOnce) {
      const some = inPieces(db, due.slice(next, next + atOnce), read => {
        const reminder = read()
        // Between collecting the id and this read the record may have changed so that nothing is
        // due any more; it is then counted nowhere.
        if (!reminder) return
        queued.checked += 1
        queued.created += queue(reminder)
      })
      // Other work can run between the turns, a change of company included, while db still belongs
      // to the company the scan began with. Hence the check goes along with the work.
      await inTurns(withCheck(some, () => assertTenantRequestContext(context)))
      await log?.move()
    }
  } finally {
    // Runs after a failed piece too, so the log handling does not outlive the scan.
    await log?.end()
  }
  return queued
}

/** Each is read when its turn has come, as it stands then. */
function whatIsDue(today: string): (() => Reminder | undefined)[] {
  const soon = shiftDate(today, daysAhead)
  const ids = (sql: string, ...days: string[]) =>
    statement<number, string[]>(state.db, sql)
      .pluck()
      .all(...days)
  // There is no lower bound, so vaccinations long overdue are found as well. The empty date has to
  // be excluded by name, because as text it sorts before every real date.
  const vaccinations = ids(
    `SELECT id FROM petshop_vaccinations WHERE next_due_date <> '' AND next_due_date <= ? AND status <> 'cancelled'`,
    soon,
  )
  // The upper bound is the day after the last one, and excluded. With today 2026-03-01, soon is
  // 2026-03-08 and the bound 2026-03-09, so a start at 2026-03-08T18:00 still counts; compared
  // with <= 2026-03-08 as text it would be lost.
  const appointments = ids(
    `SELECT id FROM petshop_appointments WHERE starts_at >= ? AND starts_at < ? AND status IN ('scheduled', 'confirmed')`,
    today,
    shiftDate(soon, 1),
  )
  return [
    ...vaccinations.map(id => () => vaccinationReminder(id, today)),
    ...appointments.map(id => () => appointmentReminder(id, today)),
  ]
}

const activeRules = (): ReadonlyMap<string, NotificationRuleRow> =>
  new Map(
    statement<NotificationRuleRow>(state.db, 'SELECT * FROM petshop_notification_rules WHERE enabled = 1')
      .all()
      .map(rule => [rule.event_code, rule]),
  )

/** Queues a reminder for each way to the tutor, and says how many of these messages are new. */
function queueWith(rules: ReadonlyMap<string, NotificationRuleRow>): (reminder: Reminder) => number {
  const company = petshopCompany().name
  return reminder => {
    const { event, entityType, due, title, category } = reminder
    const rule = rules.get(event)
    // A reminder without an active rule queues nothing, though queueDue has already counted it as
    // checked.
    if (!rule) return 0
    // The channel is part of the key, so the same reminder can be queued once for each channel
    // without one message blocking the other.
    const isNew = channelsOf(rule).map(channel => {
      const dedupeKey = keyOf(reminder, channel)
      const message = {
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
      }
      // uuidOf takes the first 30 digits of the key's hash and sets a fixed 4 and a fixed a among
      // them, which gives the shape of a UUID. Since nothing random goes in, two computers arrive
      // at the same one.
      return queueNotification(message, uuidOf(dedupeKey)).isNew
    })
    return isNew.filter(Boolean).length
  }
}

/** The same name for the same reminder, whoever makes it. */
const uuidOf = (key: string): string => sha256(key).replace(/^(.{8})(.{4})(.{3})(.{3})(.{12}).*$/, '$1-$2-4$3-a$4-$5')
