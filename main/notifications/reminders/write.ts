import { type Fields, idOf, textOf } from '../../../common/fields'
import { scheduleOperationalSync } from '../../changes/schedule'
import { reminders } from '../../database/schema/shop'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { momentOf, now } from '../../frame/clock'
import { state } from '../../frame/state'
import { isRepeatRule, scheduleNextReminder } from './next-due'
import { type Reminder, readReminder, reminderRows } from './rows'

const notFound = () => new Error('Lembrete não encontrado.')

type ReminderForm = {
  /** None for a new one. */
  id?: number | null
  title?: string
  description?: string
  /** A moment, or without a zone what the shop's clock will show: "2026-03-10T09:00". */
  dueAt?: string
  repeatRule?: string
  /** The screen that it is about. */
  route?: string
  active?: boolean
}

export function saveReminder({ id, active, ...form }: ReminderForm): Reminder[] {
  const title = textOf(form.title)
  const dueAt = momentOf(form.dueAt)
  if (!title) throw new Error('Informe o título.')
  if (!dueAt) throw new Error('Informe data e horário.')
  const stamp = now()
  const written = {
    title,
    description: textOf(form.description),
    due_at: dueAt,
    repeat_rule: isRepeatRule(form.repeatRule) ? form.repeatRule : 'none',
    route: textOf(form.route) || '/',
    updated_at: stamp,
  }
  if (id === null || id === undefined) {
    insertRow(state.db, reminders, { ...written, created_at: stamp })
    return changed()
  }
  // Deleted while somebody was editing it: nothing was saved, and what was typed stays in its form.
  if (!readReminder(idOf(id))) throw notFound()
  // Whoever puts a task that was done on another day wants to be told of it again.
  updateRow(state.db, reminders, idOf(id), {
    ...written,
    notified_at: null,
    ...(active === false ? { active: 0 } : { active: 1, completed_at: null }),
  })
  return changed()
}

/** A task that repeats is followed by its next one. Pressed twice, it is done once. */
export function completeReminder({ id }: Fields): Reminder[] {
  const { db } = state
  db.transaction(() => {
    const reminder = readReminder(idOf(id))
    if (!reminder) throw notFound()
    if (!reminder.active || reminder.completed_at) return
    const stamp = now()
    updateRow(db, reminders, reminder.id, { active: 0, completed_at: stamp, updated_at: stamp })
    const next = scheduleNextReminder(reminder)
    const { title, description, repeat_rule, route } = reminder
    if (next)
      insertRow(db, reminders, {
        ...{ title, description, repeat_rule, route },
        due_at: next,
        created_at: stamp,
        updated_at: stamp,
      })
  }).immediate()
  return changed()
}

export function deleteReminder({ id }: Fields): Reminder[] {
  const reminder = readReminder(idOf(id))
  if (reminder) statement(state.db, 'DELETE FROM reminders WHERE id = ?').run(reminder.id)
  return changed()
}

function changed(): Reminder[] {
  scheduleOperationalSync('dos lembretes')
  return reminderRows({ includeCompleted: true })
}
