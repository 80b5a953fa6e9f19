/*
 * Lets the user pick a fixed period or any single day, and print a day's summary. Choices are not
 * stored here: each one passes a complete new request to ask, and the controls show what asked
 * then holds.
 */
import { Printer } from 'lucide-react'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { DateInput } from '../../shell/kit/fields/DateInput'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import type { Dashboard } from '../use-dashboard'

/** Which days are compared; the day that is looked at can be had on paper. */
export function PeriodChoice({ of: { asked, ask, data } }: { of: Dashboard }) {
  const { busy, run } = useRun()
  const print = () =>
    run('print', async () => {
      // Prints the day the loaded data belongs to, not the one in the date field, and the two can
      // differ. The notice comes after the await, so a rejected call announces nothing.
      await rendererApi.invoke('reports:print', { type: 'daily', date: data?.selectedDate ?? '' })
      notify('Resumo do dia enviado para impressão')
    })
  // While the period is custom, none of the three segments matches, and the date field is marked
  // instead. Focusing that field already switches to custom with its present date.
  return (
    <div className="tools">
      <Segmented
        label="Período dos rankings"
        value={asked.period}
        onChange={period => ask({ ...asked, period })}
        choices={[
          { value: 'today', label: 'Hoje' },
          { value: 'week', label: '7 dias' },
          { value: 'month', label: 'Mês' },
        ]}
      />
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the control is the date field. */}
      <label className="input" aria-current={asked.period === 'custom' ? 'step' : undefined}>
        <small className="quiet">CONSULTAR QUALQUER DIA</small>
        <DateInput
          value={asked.date}
          onFocus={() => ask({ ...asked, period: 'custom' })}
          onDate={date => ask({ period: 'custom', date })}
        />
      </label>
      <Button icon={Printer} look="ghost" busy={!!busy} onClick={print}>
        Imprimir o dia
      </Button>
    </div>
  )
}
