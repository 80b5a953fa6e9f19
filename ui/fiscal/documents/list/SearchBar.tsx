/*
 * Edits the filters that the documents hook holds and starts the searches. Its own state is just
 * the period chosen in the list, which decides whether the two date fields appear. Fields write to
 * the filters on each change, but the request waits for a submit, except for a preset period.
 */
import { type FormEvent, useState } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { documentStatuses, documentTypes, fiscalPeriodPreset, type Period, periods } from './filters'
import type { FiscalDocuments } from './use-documents'

/**
 * Must differ from the values in periods, or a preset would open the date fields.
 */
const chosenDates = 'dates'

/** What to look for. A period is looked up at once; the rest with Enter or the button. */
export function SearchBar({ of: documents, disabled }: { of: FiscalDocuments; disabled: boolean }) {
  const { filters, setFilter, search } = documents
  // Matches firstFilters, whose dates also start with the current month.
  const [period, setPeriod] = useState<Period | typeof chosenDates>('month')

  function choose(choice: typeof period) {
    setPeriod(choice)
    // The new dates go along with the search, as a setFilter would not be visible to it before the
    // next render. The text is cleared, type and status stay. Choosing own dates keeps the present
    // ones and sends nothing.
    if (choice !== chosenDates) search({ page: 1, filters: { ...fiscalPeriodPreset(choice), search: '' } })
  }
  const select = (label: string, name: 'type' | 'status', choices: readonly (readonly [string, string])[]) => (
    <select
      className="input"
      aria-label={label}
      value={filters[name]}
      onChange={event => setFilter({ [name]: event.target.value })}
    >
      {choices.map(([value, text]) => (
        <option key={value} value={value}>
          {text}
        </option>
      ))}
    </select>
  )
  const date = (label: string, name: 'dateFrom' | 'dateTo') => (
    <input
      className="input"
      type="date"
      aria-label={label}
      title={label}
      value={filters[name]}
      onChange={event => setFilter({ [name]: event.target.value })}
    />
  )
  return (
    <form
      className="tools fiscal-search"
      onSubmit={(event: FormEvent) => {
        // Stops the browser from reloading the page. New filters may find fewer pages, hence page
        // 1.
        event.preventDefault()
        search({ page: 1 })
      }}
    >
      <SearchInput
        label="Busca"
        placeholder="Chave, número, cliente, CPF/CNPJ ou fornecedor..."
        autoFocus
        value={filters.search}
        onChange={text => setFilter({ search: text })}
      />
      <select
        className="input"
        aria-label="Período"
        value={period}
        onChange={event => choose(event.target.value as typeof period)}
      >
        {periods.map(([value, text]) => (
          <option key={value} value={value}>
            {text}
          </option>
        ))}
        <option value={chosenDates}>Escolher datas</option>
      </select>
      {period === chosenDates && (
        <>
          {date('Data inicial', 'dateFrom')}
          {date('Data final', 'dateTo')}
        </>
      )}
      {select('Documento', 'type', documentTypes)}
      {select('Status', 'status', documentStatuses)}
      <Button type="submit" disabled={disabled}>
        Pesquisar notas
      </Button>
    </form>
  )
}
