import {
  defaultWorkShifts,
  isShiftTime,
  shiftWindowContains,
  type WorkShiftCode,
  type WorkShiftRow,
  workShiftCode,
  workShiftCodes,
} from '../../../common/people/work-shifts'
import { onShopClock } from '../../shell/words/shop-clock'

const help: Record<WorkShiftCode, string> = {
  morning: 'Abertura e operação do primeiro período.',
  afternoon: 'Continuidade da operação no segundo período.',
  night: 'Fechamento e movimento noturno.',
  dawn: 'Operação após meia-noite.',
}

/** The company's four shifts, as the last operator record told them. Read it when it is used: it is replaced whole. */
export let workShiftPresets: readonly WorkShiftRow[] = workShiftCodes.map(code => ({
  code,
  ...defaultWorkShifts[code],
  help: help[code],
}))

export function applyWorkShiftSchedule(rows: unknown): readonly WorkShiftRow[] {
  if (!Array.isArray(rows) || rows.length === 0) return workShiftPresets
  workShiftPresets = workShiftPresets.map(current => {
    const given: Partial<WorkShiftRow> = rows.find(row => row?.code === current.code) ?? {}
    return {
      ...current,
      ...given,
      code: current.code,
      label: given.label || current.label,
      start: isShiftTime(given.start) ? given.start : current.start,
      end: isShiftTime(given.end) ? given.end : current.end,
    }
  })
  return workShiftPresets
}

type ShiftRecord = {
  workShift?: string | null
  work_shift?: string | null
  shiftStart?: string | null
  shift_start?: string | null
  shiftEnd?: string | null
  shift_end?: string | null
}

/** The row that a shift's name, an operator or a cash session names. */
export function workShiftFor(value: ShiftRecord | string | null | undefined): WorkShiftRow {
  const code = workShiftCode(typeof value === 'object' ? value?.workShift || value?.work_shift : value)
  return workShiftPresets.find(row => row.code === code) ?? workShiftPresets[0]!
}

/** The shift with the record's own hours, where it has some. */
export function operatorShift(record: ShiftRecord): WorkShiftRow {
  const row = workShiftFor(record)
  return {
    ...row,
    start: record.shiftStart || record.shift_start || row.start,
    end: record.shiftEnd || record.shift_end || row.end,
  }
}

/** The shift in which an operator works at a moment: their own hours first, then the company's. */
export function currentWorkShift(operator: ShiftRecord, moment = onShopClock()): WorkShiftRow {
  const minute = moment.getHours() * 60 + moment.getMinutes()
  const own = operatorShift(operator)
  const hasOwnHours = operator.shiftStart || operator.shift_start || operator.shiftEnd || operator.shift_end
  if (hasOwnHours && shiftWindowContains(own, minute)) return own
  return { ...(workShiftPresets.find(row => shiftWindowContains(row, minute)) ?? own) }
}
