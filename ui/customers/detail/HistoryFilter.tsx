/*
 * Lets the user choose the period of a customer's history and shows how many purchases and
 * payments fall in it. It keeps no state: each change goes up through onChange as a whole new
 * History.
 */
import { Head } from '../../shell/kit/figures/Head'
import { type History, type Period, periodChoices } from './period'

/** Which part of the history is looked at, for purchases, payments and returns alike. */
export function HistoryFilter({
  history,
  purchases,
  payments,
  onChange,
}: {
  history: History
  /** How many there are in it. */
  purchases: number
  payments: number
  onChange(history: History): void
}) {
  // The other fields are copied along, so changing one day keeps the period and the other day.
  const day = (name: 'from' | 'to', label: string, bound: object) => (
    <input
      className="input"
      type="date"
      aria-label={label}
      title={label}
      value={history[name]}
      onChange={event => onChange({ ...history, [name]: event.target.value })}
      {...bound}
    />
  )
  // The day fields appear for the custom period alone. Each limits the other, so the start cannot
  // be picked after the end, and an empty day becomes undefined and sets no limit.
  return (
    <fieldset className="history-filter" aria-label="Filtrar todo o histórico do cliente">
      <Head
        above="HISTÓRICO COMPLETO"
        title="Compras, pagamentos e devoluções por período"
        below={`${purchases} compra(s) • ${payments} pagamento(s) no filtro`}
      />
      <select
        className="input"
        aria-label="Período do histórico"
        value={history.period}
        onChange={event => onChange({ ...history, period: event.target.value as Period })}
      >
        {periodChoices.map(([value, label]) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
      {history.period === 'custom' && (
        <>
          {day('from', 'De', { max: history.to || undefined })}
          {day('to', 'Até', { min: history.from || undefined })}
        </>
      )}
    </fieldset>
  )
}
