import { readCurrent } from '../database/caches/read-current'
import { statement } from '../database/statements'
import { businessDate, now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { appendRuntimeLog } from '../frame/runtime-log'
import { getSetting, setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { expirySummary } from '../stock/lots/expiry'
import { emitPdvNotification } from './notify'
import { notifyOnDesktop } from './on-desktop'
import { openReminder, type Reminder, readableReminder, reminderReader, reminderRoute } from './reminders/rows'

const namedTasks = 4

/** Looks each minute: a task of ten o'clock is told at ten. */
export function notifyOperationalAlerts(): void {
  try {
    announceReminders()
    announceExpiringGoods()
  } catch (error) {
    appendRuntimeLog(`Falha nos lembretes operacionais: ${messageOf(error)}`)
  }
}

function announceReminders(): void {
  if (getSetting('reminder_notifications_enabled') === '0') return
  const stamp = now()
  const due = statement<Reminder>(
    state.db,
    `SELECT * FROM reminders WHERE ${openReminder} AND ${readableReminder} AND due_at <= @stamp
       AND COALESCE(notified_at, '') < due_at ORDER BY due_at`,
  ).all({ stamp, ...reminderReader() })
  const [first, ...others] = due
  if (!first) return

  const titles = due.slice(0, namedTasks).map(({ title }) => title)
  const more = due.length > namedTasks ? [`+ ${due.length - namedTasks} lembrete(s)`] : []
  const notice = { title: 'Lembretes do QuorvoOnline', route: reminderRoute(first.id) }
  const isTold =
    notifyOnDesktop({ ...notice, body: [...titles.map(title => `• ${title}`), ...more].join('\n') }) ||
    tellInside({
      ...notice,
      // The list of notices has each task that is due: one alone is not to stand there twice.
      ...(!others.length && { id: `reminder-${first.id}` }),
      body: `Lembrete: ${[...titles, ...more].join(' • ')}`,
    })
  // Of this computer alone: each one tells it, and nothing has changed for the others.
  if (isTold)
    statement(state.db, 'UPDATE reminders SET notified_at = ? WHERE id IN (SELECT value FROM json_each(?))').run(
      stamp,
      JSON.stringify(due.map(({ id }) => id)),
    )
}

/** Once a day, when there is anything. */
function announceExpiringGoods(): void {
  const today = businessDate()
  if (getSetting('expiry_notifications_enabled') === '0') return
  if (getSetting('expiry_last_notification_date') === today) return
  const { totals, alertDays } = readCurrent(state.db, `goods that expire ${today}`, () => expirySummary())
  if (!totals.all) return
  const notice = {
    title: 'Produtos a vencer',
    body: `${totals.expired} vencido(s) e ${totals.soon} a vencer em até ${alertDays} dias.`,
    route: '/produtos',
  }
  if (notifyOnDesktop(notice) || tellInside(notice)) setSetting('expiry_last_notification_date', today)
}

/** Not every system has notices on its desktop. The program's own are for whoever is logged in. */
const tellInside = (notice: { id?: string; title: string; body: string; route: string }): boolean =>
  state.currentOperator !== null && emitPdvNotification({ ...notice, type: 'warning', category: 'reminder' }) !== null
