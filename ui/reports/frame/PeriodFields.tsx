import { useShallow } from 'zustand/react/shallow'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { setReports, useReports } from '../store'
import { applyPreset, periodChoices } from './period'

/** Which days the whole screen is about. */
export function PeriodFields() {
  const asked = useReports(useShallow(({ preset, dateFrom, dateTo }) => ({ preset, dateFrom, dateTo })))
  const day = (name: 'dateFrom' | 'dateTo', label: string) => (
    <Field label={label}>
      <input
        className="input"
        type="date"
        value={asked[name]}
        onChange={event => setReports({ [name]: event.target.value, preset: 'custom' })}
      />
    </Field>
  )
  return (
    <>
      <Segmented label="Período" choices={periodChoices} value={asked.preset} onChange={applyPreset} />
      <div className="pairs">
        {day('dateFrom', 'De')}
        {day('dateTo', 'Até')}
      </div>
    </>
  )
}
