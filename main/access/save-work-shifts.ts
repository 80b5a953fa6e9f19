import {
  defaultWorkShifts,
  isShiftTime,
  type WorkShiftCode,
  type WorkShiftWindow,
  workShiftCodes,
} from '../../common/people/work-shifts'
import { scheduleOperationalSync, syncLocalDataInBackground } from '../changes/schedule'
import { statement } from '../database/statements'
import { audit } from '../frame/audit'
import { now } from '../frame/clock'
import { setSetting } from '../frame/settings'
import { state } from '../frame/state'
import { refreshCurrentOperator } from './operators/view'

/** The owner's hours hold for everybody: personal windows of each shift are replaced. */
export function saveWorkShifts({ shifts }: { shifts: { code: string; start: string; end: string }[] }) {
  if (!Array.isArray(shifts) || shifts.length !== workShiftCodes.length)
    throw new Error('Informe os quatro turnos antes de continuar.')
  const schedule = Object.fromEntries(workShiftCodes.map(code => [code, windowOf(code, shifts)]))

  const { db } = state
  db.transaction(() => {
    setSetting('work_shift_schedule_json', JSON.stringify(schedule))
    setSetting('work_shift_schedule_configured', '1')
    for (const [code, { start, end }] of Object.entries(schedule))
      statement(db, 'UPDATE users SET shift_start = ?, shift_end = ?, updated_at = ? WHERE work_shift = ?').run(
        start,
        end,
        now(),
        code,
      )
    audit(state.currentOperator?.id, 'work_shifts.updated', schedule)
  }).immediate()

  const view = refreshCurrentOperator()
  scheduleOperationalSync('dos horários de turnos')
  syncLocalDataInBackground()
  return view
}

function windowOf(code: WorkShiftCode, shifts: readonly ({ code?: string } & Partial<WorkShiftWindow>)[]) {
  const shift = shifts.find(row => row?.code === code)
  if (!isShiftTime(shift?.start) || !isShiftTime(shift.end))
    throw new Error(`Confira o horário do turno ${defaultWorkShifts[code].label}.`)
  return { start: shift.start, end: shift.end }
}
