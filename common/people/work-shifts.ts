/** The four shifts of a day. Their windows are the owner's; their names and order are fixed. */
export const defaultWorkShifts = {
  morning: { label: 'Manhã', start: '06:00', end: '12:00', help: 'Primeiro período de operação.' },
  afternoon: { label: 'Tarde', start: '12:00', end: '18:00', help: 'Segundo período de operação.' },
  night: { label: 'Noite', start: '18:00', end: '00:00', help: 'Operação noturna e fechamento.' },
  dawn: { label: 'Madrugada', start: '00:00', end: '06:00', help: 'Operação após a meia-noite.' },
} as const

export type WorkShiftCode = keyof typeof defaultWorkShifts
export type WorkShiftRow = { code: WorkShiftCode; label: string; start: string; end: string; help: string }
export type WorkShiftWindow = { start: string; end: string }

export const workShiftCodes = Object.keys(defaultWorkShifts) as WorkShiftCode[]

const codesByName: Record<string, WorkShiftCode> = {
  manha: 'morning',
  manhã: 'morning',
  tarde: 'afternoon',
  afternoon: 'afternoon',
  noite: 'night',
  night: 'night',
  madrugada: 'dawn',
  dawn: 'dawn',
}

/** The shift that a record names, in Portuguese or by its code; the morning when it names none. */
export function workShiftCode(name: unknown): WorkShiftCode {
  const key = String(name ?? '')
    .trim()
    .toLocaleLowerCase('pt-BR')
  return Object.hasOwn(codesByName, key) ? codesByName[key]! : 'morning'
}

/** "HH:MM", both two digits, from 00:00 to 23:59. */
export function isShiftTime(value: unknown): value is string {
  return typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(value)
}

const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3))

/** A window that ends before it starts goes on after midnight; one that ends where it starts is the whole day. */
export function shiftWindowContains({ start, end }: WorkShiftWindow, minute: number): boolean {
  if (!isShiftTime(start) || !isShiftTime(end) || !Number.isFinite(minute)) return false
  const from = minutesOf(start)
  const to = minutesOf(end)
  if (from === to) return true
  return from < to ? from <= minute && minute < to : minute >= from || minute < to
}

type StoredSchedule = { [code: string]: { start?: unknown; end?: unknown } | undefined }

/** The four rows with the company's own windows, where they were stored and are times. */
export function workShiftRows(schedule: StoredSchedule | null | undefined): WorkShiftRow[] {
  return workShiftCodes.map(code => {
    const shift = defaultWorkShifts[code]
    const stored = schedule?.[code]
    return {
      code,
      label: shift.label,
      start: isShiftTime(stored?.start) ? stored.start : shift.start,
      end: isShiftTime(stored?.end) ? stored.end : shift.end,
      help: shift.help,
    }
  })
}

type ShiftRecord = { [field: string]: unknown }

/** The shift of an operator or a cash session: its own window where it has one, else the company's. */
export function normalizeWorkShiftData(record: ShiftRecord | null | undefined, rows: readonly WorkShiftRow[]) {
  const code = workShiftCode(record?.workShift || record?.work_shift)
  const { label, start, end } = rows.find(row => row.code === code)!
  const own = (...values: unknown[]) => values.find(isShiftTime)
  return {
    code,
    label,
    start: own(record?.shiftStart, record?.shift_start) ?? start,
    end: own(record?.shiftEnd, record?.shift_end) ?? end,
  }
}
