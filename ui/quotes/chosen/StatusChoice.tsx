import type { ComponentProps } from 'react'
import { quoteStatusChoices } from '../../shell/words/sale/quotes'

/** One of all the states that a quote can be in; `all` names the choice of none. */
export const StatusChoice = ({
  value,
  onChange,
  all,
  ...field
}: Omit<ComponentProps<'select'>, 'onChange'> & { value: string; all?: string; onChange(status: string): void }) => (
  <select className="input" {...field} value={value} onChange={event => onChange(event.target.value)}>
    {all && <option value="all">{all}</option>}
    {quoteStatusChoices.map(({ code, label }) => (
      <option key={code} value={code}>
        {label}
      </option>
    ))}
  </select>
)
