import { currentOperatorHas } from '../../access/rights'
import type { reminders } from '../../database/schema/shop'
import type { RowOf } from '../../database/schema/table'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** What one reads of a task. A shop keeps thousands that are done, and a screen asks for them all. */
const told = [
  'id',
  'title',
  'description',
  'due_at',
  'repeat_rule',
  'route',
  'active',
  'completed_at',
  'source',
] as const
export type Reminder = Pick<RowOf<typeof reminders>, (typeof told)[number]>

/** Neither done nor put away. */
export const openReminder = "active = 1 AND COALESCE(completed_at, '') = ''"

/** The reminder of a debt names a customer and what they owe: it is for those who look after the money. */
export const readableReminder = "(@finance = 1 OR COALESCE(source, '') <> 'credit_debt')"
export const reminderReader = () => ({ finance: Number(currentOperatorHas('finance')) })

export const reminderRows = ({ includeCompleted }: { includeCompleted?: boolean } = {}): Reminder[] =>
  statement<Reminder>(
    state.db,
    `SELECT ${told} FROM reminders WHERE ${readableReminder} ${includeCompleted === true ? '' : `AND ${openReminder}`}
     ORDER BY COALESCE(completed_at, '') <> '', due_at, id DESC`,
  ).all(reminderReader())

/** Undefined for one that whoever asks may not read, too. */
export const readReminder = (id: number): Reminder | undefined =>
  statement<Reminder>(state.db, `SELECT ${told} FROM reminders WHERE id = @id AND ${readableReminder}`).get({
    id,
    ...reminderReader(),
  })

/** Where a notice leads that speaks of this one. */
export const reminderRoute = (id: number): string => `/lembretes?detail=${id}`
