/*
 * Pins down which fields of a bulk edit count as filled in: blank text is left out, while an
 * amount of 0 and a reminder of '0' are real changes.
 */
import { expect, test } from 'vitest'
import { changesOf } from './changes'

const form = (fields: Record<string, string>) => {
  const values = new FormData()
  for (const [name, value] of Object.entries(fields)) values.set(name, value)
  return values
}

test('an empty field changes nothing, and an emptied amount is not nothing', () => {
  expect(changesOf(form({ dueDate: '', shiftDays: ' ', note: ' ', reminder: '' }), null)).toEqual({})
  expect(changesOf(form({ shiftDays: '-5', note: ' Dia 10 ', reminder: '0' }), 0)).toEqual({
    shiftDays: -5,
    note: 'Dia 10',
    reminderEnabled: false,
    amount: 0,
  })
})
