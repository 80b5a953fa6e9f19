/*
 * Exercises shift windows by the minute of the day, then the reading of names and times, and
 * finally the fallback from a record's own window to the company's and the default one.
 */
import { expect, test } from 'vitest'
import { isShiftTime, normalizeWorkShiftData, shiftWindowContains, workShiftCode, workShiftRows } from './work-shifts'

// The end is excluded: 22:00 to 06:00 holds minute 120 but not 360.
test.each([
  ['18:00', '00:00', 23 * 60 + 59, true],
  ['18:00', '00:00', 0, false],
  ['00:00', '06:00', 0, true],
  ['22:00', '06:00', 2 * 60, true],
  ['22:00', '06:00', 6 * 60, false],
  ['08:00', '08:00', 3, true],
  ['8:00', '12:00', 9 * 60, false],
])('%s to %s at minute %i: %s', (start, end, minute, inside) => {
  expect(shiftWindowContains({ start, end }, minute)).toBe(inside)
})

test('names and times as people and older records write them', () => {
  // "constructor" exists on every plain object, so only an own-key lookup lets it fall back to the
  // morning.
  expect(['Manhã ', 'NOITE', 'dawn', 'tarde-noite', 'constructor', null].map(workShiftCode)).toEqual([
    'morning',
    'night',
    'dawn',
    'morning',
    'morning',
    'morning',
  ])
  expect(['00:00', '23:59', '24:00', '7:00', '12:60', 700].map(isShiftTime)).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
  ])
})

test('a personal window wins over the company’s, the company’s over the usual one', () => {
  // "late" is no time, so the night's end falls back to 00:00 before the record's 23:00 replaces
  // it.
  const rows = workShiftRows({ night: { start: '17:00', end: 'late' } })
  expect(normalizeWorkShiftData({ work_shift: 'noite', shift_end: '23:00' }, rows)).toEqual({
    code: 'night',
    label: 'Noite',
    start: '17:00',
    end: '23:00',
  })
})
