import { defaultWorkShifts, type WorkShiftCode } from '../../common/people/work-shifts'
import { workShiftScheduleRows } from '../access/work-shifts'

/** A stored shift, as reports name it. */
export const shiftLabel = (code: string): string =>
  Object.hasOwn(defaultWorkShifts, code) ? defaultWorkShifts[code as WorkShiftCode].label : 'Turno'

/** "07:00–12:00": as the owner has set it. */
export function shiftHours(code: string): string {
  const shift = workShiftScheduleRows().find(row => row.code === code)
  return shift ? `${shift.start}–${shift.end}` : '—'
}
