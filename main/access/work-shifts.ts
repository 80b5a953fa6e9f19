/*
 * Reads the company's shift schedule from the settings and applies it to operators and cash
 * sessions. A missing or unreadable schedule falls back to the rows that an empty one gives, so
 * callers get rows either way.
 */
import { isExactOwnerAdminRole } from '../../common/people/roles'
import {
  normalizeWorkShiftData as normalizeShift,
  type WorkShiftRow,
  workShiftRows,
} from '../../common/people/work-shifts'
import { getSetting } from '../frame/settings'
import { state } from '../frame/state'

/** The company's four shifts, with the owner's windows. */
export function workShiftScheduleRows(): WorkShiftRow[] {
  try {
    return workShiftRows(JSON.parse(getSetting('work_shift_schedule_json') || '{}'))
  } catch {
    // Broken JSON ends here and counts as no schedule.
    return workShiftRows({})
  }
}

/** The shift of an operator or cash session by the company's schedule. */
export const normalizeWorkShiftData = (record: object | null | undefined, schedule = workShiftScheduleRows()) =>
  normalizeShift(record as Record<string, unknown> | null | undefined, schedule)

export const workShiftsConfigured = (): boolean => getSetting('work_shift_schedule_configured') === '1'

export function getWorkShifts() {
  // Setup is required only while this is false and an owner is logged in; others just get the
  // rows.
  const configured = workShiftsConfigured()
  return {
    rows: workShiftScheduleRows(),
    configured,
    requiresSetup: !configured && isExactOwnerAdminRole(state.currentOperator?.role),
  }
}
