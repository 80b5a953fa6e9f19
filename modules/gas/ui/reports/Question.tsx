/*
 * Puts the question of the report as a sentence, whose period and driver are buttons that open the
 * fields behind them. The query belongs to the caller: a field hands up only its own change
 * through `onChange`, and the wording follows from the query that comes back. The one thing kept
 * here is which panel is open.
 */
import { useState } from 'react'
import { PopupPanel } from '../../../../ui/shell/kit/choices/PopupPanel'
import { DateInput } from '../../../../ui/shell/kit/fields/DateInput'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { formatShortDate } from '../../../../ui/shell/words/dates'
import { PartsMenu } from '../frame/Parts'
import type { Deliveries } from '../frame/use-deliveries'
import type { ReportQuery } from './use-report'

/** What is answered. Its last words open the fields that change them. */
export function Question({
  screen,
  query,
  error,
  onChange,
}: {
  screen: Deliveries
  query: ReportQuery
  /** Why there is no answer, for whoever has the days open over it. */
  error: string | undefined
  onChange(change: Partial<ReportQuery>): void
}) {
  // Until the screen has found its data, today is empty and no driver is listed.
  const { today = '', drivers = [] } = screen.found ?? {}
  // One value for both panels, so opening one closes the other.
  const [open, setOpen] = useState<'days' | 'driver'>()
  const { start, end, driverId } = query
  // One date outside the current year is enough to set this for both, so that the two ends of a
  // period are written alike.
  const otherYear = [start, end].some(date => date.slice(0, 4) !== today.slice(0, 4))
  const short = (date: string) => formatShortDate(date, otherYear)
  // A single day reads 'hoje' or 'em' with its date; two different days read 'de' and 'a'.
  const days = start === end ? (start === today ? 'hoje' : `em ${short(start)}`) : `de ${short(start)} a ${short(end)}`
  const driver = drivers.find(({ id }) => id === driverId)
  // The name serves as the key of the change, so picking one end leaves the other as it was.
  const day = (name: 'start' | 'end', label: string) => (
    <Field label={label}>
      <DateInput className="input" value={query[name]} onDate={date => onChange({ [name]: date })} />
    </Field>
  )
  // The select gives its value as text; it is made a number because the ids are compared strictly.
  return (
    <header className="question">
      <h1>Quanto as entregas trouxeram</h1>
      <PopupPanel
        label={days}
        name="Período"
        className="delivery-filters"
        open={open === 'days'}
        onOpen={open => setOpen(open ? 'days' : undefined)}
      >
        <div className="fields">
          {day('start', 'Data inicial')}
          {day('end', 'Data final')}
        </div>
        <Notice type="error">{error}</Notice>
      </PopupPanel>
      <PopupPanel
        label={driver ? `com ${driver.name}` : 'com todos'}
        name="Entregador"
        className="delivery-filters"
        open={open === 'driver'}
        onOpen={open => setOpen(open ? 'driver' : undefined)}
      >
        <Field label="Entregador">
          <select
            className="input"
            value={driverId}
            onChange={event => onChange({ driverId: Number(event.target.value) })}
          >
            <option value={0}>Todos</option>
            {drivers.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </select>
        </Field>
      </PopupPanel>
      <span>
        <PartsMenu screen={screen} />
      </span>
    </header>
  )
}
