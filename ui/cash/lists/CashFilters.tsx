/*
 * Shows the filters of the cash lists and passes each change on at once. The values live in
 * `lists`, not here: every control reads from `filters` and calls `filter` with just the fields it
 * changes. The quick periods and the two date fields edit the same pair of dates.
 */
import type { ReactNode } from 'react'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Field } from '../../shell/kit/fields/Field'
import { type CashLists, datesOfPeriod, periods, type ReviewFilter, reviewChoices } from './filters'

/** Period, register and state of the closings that are listed below. */
export function CashFilters({
  lists,
  registers,
  count,
  words,
  children,
}: {
  lists: CashLists
  /**
   * Each name is both the option's value and its React key, so the names must be distinct.
   */
  registers: readonly string[]
  count: ReactNode
  words: { from: string; to: string; register: string; everyRegister: string }
  children?: ReactNode
}) {
  const { filters, filter } = lists
  // The period is not stored but recognised by its dates, so typing the dates of a quick period by
  // hand selects it as well. If none fits, -1 is passed on as the value.
  const period = periods.find(({ value }) => {
    const { from, to } = datesOfPeriod(value)
    return from === filters.from && to === filters.to
  })
  // Builds either date field; `bound` picks both its label and the one filter it changes.
  const date = (bound: 'from' | 'to') => (
    <Field label={words[bound]}>
      <input
        className="input"
        type="date"
        value={filters[bound]}
        onChange={({ target }) => filter({ [bound]: target.value })}
      />
    </Field>
  )
  return (
    <search className="cash-filters">
      <Segmented
        label="Período rápido"
        choices={periods}
        value={period?.value ?? -1}
        onChange={days => filter(datesOfPeriod(days))}
      />
      <small className="quiet">{count}</small>
      <div>
        {date('from')}
        {date('to')}
        <Field label={words.register}>
          <select
            className="input"
            value={filters.register}
            onChange={({ target }) => filter({ register: target.value })}
          >
            <option value="all">{words.everyRegister}</option>
            {registers.map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
        <Field label="Conferência">
          <select
            className="input"
            value={filters.review}
            onChange={({ target }) => filter({ review: target.value as ReviewFilter })}
          >
            {reviewChoices.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </select>
        </Field>
        {children}
      </div>
    </search>
  )
}
