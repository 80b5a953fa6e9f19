/*
 * Shows the period being asked about as a button and lets the user change it in a popup. Changes
 * gather in a draft, and nothing is asked until answer passes it on to figures.ask. Fixed periods
 * and the quick days do so at once, while periods with dates of their own wait for the form to be
 * sent.
 */
import { useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { Button } from '../../../shell/kit/buttons/Button'
import { PopupPanel } from '../../../shell/kit/choices/PopupPanel'
import { Segmented } from '../../../shell/kit/choices/Segmented'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { formatIsoDate } from '../../../shell/words/dates'
import type { Figures } from '../use-figures'
import {
  type AskedPeriod,
  daysOfMonth,
  hasOwnDates,
  periodChoices,
  periodWords,
  quickDays,
  withPeriod,
  withQuickDays,
} from './period'

/** The end of a question: which days it is about. A press changes them. */
export function PeriodField({ of: { asked, ask, found, loading } }: { of: Figures }) {
  const [open, setOpen] = useState(false)
  // Takes the asked period only at first render; later it is brought up to date on opening and by
  // answer.
  const [draft, set] = useState(asked)
  const { period, dayNumbers } = draft
  const days = daysOfMonth(dayNumbers)
  // Blocks sending when the text holds no usable day: 'abc' leaves an empty string and shows the
  // error.
  const noDays = period === 'day_of_month' && !days

  // Sets the draft as well, so the panel agrees with what was asked.
  function answer(next: AskedPeriod) {
    set(next)
    ask(next)
    setOpen(false)
  }
  // A date typed by hand clears quickDays, or the period would still be described as the last 7
  // days.
  const day = (name: 'dateFrom' | 'dateTo', label: string) => (
    <Field label={label}>
      <input
        className="input"
        type="date"
        value={draft[name]}
        onChange={event => set({ ...draft, [name]: event.target.value, quickDays: undefined })}
      />
    </Field>
  )

  return (
    <PopupPanel
      label={periodWords(asked)}
      name="Período"
      className="period-panel"
      open={open}
      onOpen={next => {
        // Opening starts from the asked period again, which drops a draft that was left without
        // being sent.
        if (next) set(asked)
        setOpen(next)
      }}
    >
      <Head
        above="PERÍODO ANALISADO"
        title={found ? `${found.period.label} • ${daysOf(found.period)}` : 'Mês atual'}
        below="Compare dia, semana, mês, ano ou os mesmos dias de qualquer mês."
      />
      <Segmented
        label="Período"
        choices={periodChoices}
        value={period}
        onChange={chosen => {
          // Built from the draft, so dates typed before are at hand for withPeriod.
          const next = withPeriod(draft, chosen)
          if (hasOwnDates(chosen)) set(next)
          else answer(next)
        }}
      />
      <Segmented
        label="Últimos dias"
        choices={quickDays.map(days => ({ value: days as number, label: `${days} dias` }))}
        value={draft.quickDays ?? 0}
        onChange={async days => {
          // The page may stand open over midnight.
          const { date } = await rendererApi.invoke('settings:business-clock')
          answer(withQuickDays(draft, days, date))
        }}
      />
      {hasOwnDates(period) && (
        <form
          className="fields"
          onSubmit={event => {
            // Keeps the browser from sending the form itself and reloading the page.
            event.preventDefault()
            // Asks with the tidied list and not the typed text: '5, 10 e 35, 5' goes out as
            // '5,10'.
            if (!noDays) answer({ ...draft, dayNumbers: days })
          }}
        >
          {day('dateFrom', 'De')}
          {day('dateTo', 'Até')}
          {period === 'day_of_month' && (
            <Field label="Dias do mês" error={noDays && 'Informe dias de 1 a 31.'}>
              <input
                className="input"
                placeholder="Ex.: 24,25"
                autoComplete="off"
                value={dayNumbers}
                onChange={event => set({ ...draft, dayNumbers: event.target.value })}
              />
            </Field>
          )}
          <Button type="submit" busy={loading && 'Atualizando...'}>
            Aplicar período
          </Button>
        </form>
      )}
    </PopupPanel>
  )
}

export const daysOf = ({ dateFrom, dateTo }: { dateFrom: string; dateTo: string }): string =>
  `${formatIsoDate(dateFrom)} a ${formatIsoDate(dateTo)}`
