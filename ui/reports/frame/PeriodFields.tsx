import { useShallow } from 'zustand/react/shallow'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { setReports, useReports } from '../store'
import { applyPreset, asksEveryDebt, periodChoices } from './period'

/** Which days the whole screen is about. Debts alone can be asked about without any. */
export function PeriodFields({ type = '' }: { type?: string }) {
  const asked = useReports(useShallow(({ preset, dateFrom, dateTo }) => ({ preset, dateFrom, dateTo })))
  const everyDebt = asksEveryDebt(type, asked)
  const day = (name: 'dateFrom' | 'dateTo', label: string) => (
    <Field label={label}>
      <input
        className="input"
        type="date"
        value={everyDebt ? '' : asked[name]}
        onChange={event => setReports({ [name]: event.target.value, preset: 'custom' })}
      />
    </Field>
  )
  return (
    <>
      <Segmented
        label="Período"
        choices={periodChoices.filter(({ value }) => value !== 'all' || type === 'credit')}
        value={asked.preset === 'all' && !everyDebt ? 'today' : asked.preset}
        onChange={applyPreset}
      />
      <div className="pairs">
        {day('dateFrom', 'De')}
        {day('dateTo', 'Até')}
      </div>
    </>
  )
}
