/*
 * Connects the reminder channels to their functions: any computer may list, but saving, completing
 * and deleting go through `onHost`.
 */
import { byOperator, onHost } from '../../access/guards'
import { reminderRows } from './rows'
import { completeReminder, deleteReminder, saveReminder } from './write'

/**
 * Names the subject in the refusal that `onHost` gives.
 */
const reminders = 'Os lembretes'

export const reminderChannels = byOperator({
  'reminders:list': reminderRows,
  'reminders:save': onHost(reminders, saveReminder),
  'reminders:complete': onHost(reminders, completeReminder),
  'reminders:delete': onHost(reminders, deleteReminder),
})
