import { isWithin, shiftDate } from '../../../common/dates'
import { deviceRoleState } from '../../computer/role'
import { reminderDays } from '../../credit/reminder-days'
import type { Db } from '../../database/connection'
import { businessDate, businessTime } from '../../frame/clock'
import { createCompanyGate } from '../../frame/company-gate'
import { messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns, withCheck } from '../../frame/turns'
import { canBeWrittenTo } from '../notify-company'
import { flushCompanyWhatsappPending } from '../outbox/drain'
import { isKnownMessage, scheduleCompanyWhatsapp, writesByItself } from '../outbox/schedule'
import { accountReminders, installmentReminders, type Reminder } from './due'

const pauseMs = 15 * 60_000
/** Nobody wants to hear of debts at night. */
const opensAt = '08:00'

const oneAtATime = createCompanyGate()
let lookedAt = 0

/** The next minute looks again, with whatever was changed. */
export function forgetReminderScan(): void {
  lookedAt = 0
}

/**
 * Sends what waits, on every computer. The Host also looks for what falls due, not too often: each day it reminds of
 * everything once.
 */
export function scheduleCompanyWhatsappDueReminders(): void {
  if (!state.databaseOpen) return
  void flushCompanyWhatsappPending()
  if (deviceRoleState().role === 'terminal' || !writesByItself()) return
  if (isWithin(lookedAt, pauseMs) || businessTime() < opensAt) return
  lookedAt = Date.now()
  oneAtATime(remind).catch(error => appendRuntimeLog(`Lembretes automáticos de fiado: ${messageOf(error)}`))
}

/** Queues today's reminders that nobody has queued yet; how many they were. */
export function remind(): Promise<number> {
  const company = tenantRequestContext()
  const today = businessDate()
  const daysBefore = reminderDays()
  const horizon = shiftDate(today, daysBefore)
  const due = [...installmentReminders(today, horizon, daysBefore), ...accountReminders(today, horizon, daysBefore)]
  return inTurns(withCheck(queue(due, queuedOn(today)), () => assertTenantRequestContext(company)))
}

function* queue(due: readonly Reminder[], known: Set<string>): Generator<undefined, number> {
  let queued = 0
  for (const reminder of due) {
    const name = `${reminder.event} ${reminder.entityId} ${reminder.qualifier} ${reminder.phone}`
    if (!known.has(name) && canBeWrittenTo(reminder.phone)) {
      if (isKnownMessage(reminder)) known.add(name)
      // With the first messages the cloud may have said that the shop has no number any more.
      else if (!writesByItself()) break
      else {
        scheduleCompanyWhatsapp(reminder.message())
        queued += 1
      }
    }
    yield
  }
  return queued
}

const queuedReminders = new WeakMap<Db, { day: string; names: Set<string> }>()

/** What was found in the queue on this day before: thousands are looked for every quarter of an hour. */
function queuedOn(day: string): Set<string> {
  const kept = queuedReminders.get(state.db)
  if (kept?.day === day) return kept.names
  const names = new Set<string>()
  queuedReminders.set(state.db, { day, names })
  return names
}
