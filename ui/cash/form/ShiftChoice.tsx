/*
 * Lets a work shift be picked from presets and its start and end then be adjusted. It keeps no
 * state: each press or edit hands a whole new shift to onChange, and the parent must pass it back
 * as shift to make it visible.
 */
import '../../../assets/styles/cash.css'
import type { WorkShiftRow } from '../../../common/people/work-shifts'
import { workShiftPresets } from '../../access/shifts/work-shift-table'
import { ClockInput } from '../../shell/kit/fields/ClockInput'
import { Field } from '../../shell/kit/fields/Field'

/** The period in which the session is opened, with hours that can be changed for this once. */
export function ShiftChoice({
  shift,
  onChange,
  startLabel = 'Início',
  endLabel = 'Fim',
}: {
  shift: WorkShiftRow
  onChange(shift: WorkShiftRow): void
  startLabel?: string
  endLabel?: string
}) {
  // Only the one edge is replaced. The code stays, so a preset whose start is changed from, say,
  // 08:00 to 09:00 remains marked as pressed.
  const time = (edge: 'start' | 'end', label: string) => (
    <Field label={label}>
      <ClockInput value={shift[edge]} onChange={clock => onChange({ ...shift, [edge]: clock })} />
    </Field>
  )
  return (
    <div className="cash-shift">
      <fieldset className="menu" aria-label="Turno">
        {workShiftPresets.map(preset => (
          <button
            key={preset.code}
            type="button"
            aria-pressed={preset.code === shift.code}
            onClick={() => onChange({ ...preset })}
          >
            <b>{preset.label}</b>
            <span>
              {preset.start} às {preset.end}
            </span>
          </button>
        ))}
      </fieldset>
      <div className="cash-hours">
        {time('start', startLabel)}
        {time('end', endLabel)}
      </div>
    </div>
  )
}
