import { textOf } from '../../../common/fields'
import type { PayloadOf } from '../../../main/program/channels'

type Changes = PayloadOf<'credit:bulk-update'>['changes']

/** What was filled in, and nothing else: an empty field leaves every agreement as it is. */
export function changesOf(values: FormData, amount: number | null): Changes {
  const text = (name: string) => textOf(values.get(name))
  return {
    ...(text('dueDate') && { dueDate: text('dueDate') }),
    ...(text('shiftDays') && { shiftDays: Number(text('shiftDays')) }),
    ...(amount !== null && { amount }),
    ...(text('note') && { note: text('note') }),
    ...(text('reminder') && { reminderEnabled: text('reminder') === '1' }),
  }
}
