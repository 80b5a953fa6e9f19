import { useShallow } from 'zustand/react/shallow'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { type PeriodPreset, setReports, useReports } from '../store'
import { applyPreset, asksEveryDebt, periodChoices } from './period'

/** Which days the whole screen is about. Debts can be asked about without any. */
export function PeriodFields({ type = '' }: { type?: string }) {
  const asked = useReports(useShallow(({ preset, dateFrom, dateTo }) => ({ preset, dateFrom, dateTo })))
  const every = useReports(state => asksEveryDebt(type, state))
  const choices = [...(type === 'credit' ? [{ value: 'all' as const, label: 'Tudo' }] : []), ...periodChoices]
  const choose = (preset: PeriodPreset | 'all') => {
    setReports({ everyDebt: preset === 'all' })
    applyPreset(preset === 'all' ? 'today' : preset)
  }
  const day = (name: 'dateFrom' | 'dateTo', label: string) => (
    <Field label={label}>
      <input
        className="input"
        type="date"
        value={every ? '' : asked[name]}
        onChange={event => setReports({ [name]: event.target.value, preset: 'custom', everyDebt: false })}
      />
    </Field>
  )
  return (
    <>
      <Segmented label="Período" choices={choices} value={every ? 'all' : asked.preset} onChange={choose} />
      <div className="pairs">
        {day('dateFrom', 'De')}
        {day('dateTo', 'Até')}
      </div>
    </>
  )
}
