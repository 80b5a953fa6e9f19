import { defaultWorkShifts, type WorkShiftCode } from '../../common/people/work-shifts'

const known = (code: string) =>
  Object.hasOwn(defaultWorkShifts, code) ? defaultWorkShifts[code as WorkShiftCode] : undefined

/** A stored shift, as reports name it. */
export const shiftLabel = (code: string): string => known(code)?.label ?? 'Turno'

/** "06:00–12:00": the usual hours, whatever the company has set for its own people. */
export function shiftHours(code: string): string {
  const shift = known(code)
  return shift ? `${shift.start}–${shift.end}` : '—'
}
