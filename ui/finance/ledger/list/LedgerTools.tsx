/*
 * Turns what the operator types and picks into changes of the ledger's filters. Each control calls
 * ask with just its own part, and ask merges that into the filters already known, so the controls
 * need not know of each other. The list follows by itself, as it watches the same filters. Only
 * whether the filter panel is open is kept here. Creating an entry, leaving a party and the
 * further actions are left to the caller's callbacks.
 */
import { Ellipsis, Plus, X } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { type MenuItem, PopupMenu } from '../../../shell/kit/choices/PopupMenu'
import { PopupPanel } from '../../../shell/kit/choices/PopupPanel'
import { ChoiceField } from '../../../shell/kit/fields/ChoiceField'
import { Field } from '../../../shell/kit/fields/Field'
import { ListSearch } from '../../../shell/kit/lists/ListSearch'
import { PageSizeField } from '../../../shell/kit/lists/PageSizeField'
import { SetFilters } from '../../../shell/kit/lists/SetFilters'
import { activeFilters, statusChoices } from './filters'
import type { LedgerList } from './use-ledger-list'

/** Which bills are listed: words, the filters that are set, and all others behind one button. */
export function LedgerTools({
  list,
  field,
  party,
  newLabel,
  onNew,
  tools,
}: {
  list: LedgerList
  /**
   * Held by the caller, so that it can put the focus into the search from outside, as
   * useSearchBehind does with such a ref.
   */
  field: RefObject<HTMLInputElement | null>
  /** Whose bills alone are shown, and the way back to everybody's. */
  party?: { name: string; leave(): void }
  /**
   * Serves as label, tooltip and text of the button for a new entry, so it shows only where onNew
   * is given.
   */
  newLabel: string
  /** Missing while the corner does it. */
  onNew?(): void
  /**
   * Actions on the whole list, put together by the caller; they may be none at all.
   */
  tools: readonly MenuItem[]
}) {
  const [open, setOpen] = useState(false)
  // The filters change at once, so the fields never lag behind the keys, while the list asks only
  // after a short pause in typing. Until both agree list.loading is true, and the search does not
  // count as answered. Any change without a page goes back to the first: a new page size chosen on
  // page 4 shows page 1.
  const { filters, ask } = list
  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Pesquisar contas"
        placeholder="Descrição, pessoa, categoria ou documento..."
        value={filters.search}
        onChange={search => ask({ search })}
        answered={!list.loading && !list.error}
        onGo={list.go}
      />
      <fieldset className="tabs" aria-label="Filtros">
        {party && <PartyFilter {...party} />}
        <SetFilters of={activeFilters(filters)} onChange={ask} />
      </fieldset>
      <PopupPanel label="Filtros" name="Filtros de contas" className="ledger-filters" open={open} onOpen={setOpen}>
        <div className="fields">
          <ChoiceField
            label="Situação"
            value={filters.status}
            choices={statusChoices}
            onChange={status => ask({ status })}
          />
          <PageSizeField value={filters.pageSize} onChange={pageSize => ask({ pageSize })} />
          <DueField label="Vencimento de" value={filters.dateFrom} onChange={dateFrom => ask({ dateFrom })} />
          <DueField label="Vencimento até" value={filters.dateTo} onChange={dateTo => ask({ dateTo })} />
        </div>
      </PopupPanel>
      {onNew && (
        <Button icon={Plus} aria-label={newLabel} title={newLabel} onClick={onNew}>
          <span data-extra>{newLabel}</span>
        </Button>
      )}
      <PopupMenu icon={Ellipsis} label="Mais ações" items={tools} />
    </header>
  )
}

/** Whose bills alone are shown; a press shows everybody's. */
export const PartyFilter = ({ name, leave }: { name: string; leave(): void }) => (
  <button type="button" aria-pressed title="Voltar a todos" onClick={leave}>
    {name}
    <Icon of={X} />
  </button>
)

/**
 * A date input gives year-month-day, or an empty string once it is cleared. The empty string is
 * also how the filters say that there is no limit, so clearing the field takes the filter away
 * without a case of its own.
 */
const DueField = ({ label, value, onChange }: { label: string; value: string; onChange(date: string): void }) => (
  <Field label={label}>
    <input className="input" type="date" value={value} onChange={event => onChange(event.target.value)} />
  </Field>
)
