import { expect, test } from 'vitest'
import { applyWorkShiftSchedule, currentWorkShift, workShiftFor, workShiftPresets } from './work-shift-table'

test('an operator works in their own hours, anybody else in the shift of the moment', () => {
  const atOne = new Date(2026, 2, 14, 13, 0)
  expect(currentWorkShift({ workShift: 'morning', shiftStart: '08:00', shiftEnd: '14:00' }, atOne)).toMatchObject({
    code: 'morning',
    end: '14:00',
  })
  expect(currentWorkShift({ workShift: 'morning' }, atOne).code).toBe('afternoon')
})

test('takes over the hours that are times, and keeps the others', () => {
  applyWorkShiftSchedule([])
  expect(workShiftFor('Manhã').start).toBe('06:00')
  applyWorkShiftSchedule([
    { code: 'night', start: '24:00', end: '02:00' },
    { code: 'morning', start: '7:30', end: '11:00' },
  ])
  expect(workShiftPresets.map(({ start, end }) => `${start}-${end}`)).toEqual([
    '06:00-11:00',
    '12:00-18:00',
    '18:00-02:00',
    '00:00-06:00',
  ])
  expect(workShiftFor({ work_shift: ' NOITE ' }).code).toBe('night')
  expect(workShiftFor('evening').code).toBe('morning')
})
