/*
 * Draws the header above the customer list: search words, the filters now in force, the panel with
 * all filters, and buttons for a new customer and further tools. What it shows comes from the
 * query of the list it is handed, and each change goes back through `ask` as a partial query, so
 * CustomerTools keeps no state of its own.
 */
import { Ellipsis, Plus } from 'lucide-react'
import type { RefObject } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { ListSearch } from '../../shell/kit/lists/ListSearch'
import { SetFilters } from '../../shell/kit/lists/SetFilters'
import { FilterPanel } from './FilterPanel'
import { activeFilters } from './query'
import type { CustomerList } from './use-customer-list'

/** Who is looked for: words, the filters that are set, and all others behind one button. */
export function CustomerTools({
  list,
  field,
  onNew,
  tools,
}: {
  list: CustomerList
  field: RefObject<HTMLInputElement | null>
  /**
   * Left out, there is no button for a new customer.
   */
  onNew?(): void
  tools: readonly MenuItem[]
}) {
  // ListSearch counts as answered only when nothing is loading and no error stands.
  const { query, ask, load, loading, error } = list
  return (
    <header className="tools">
      <ListSearch
        field={field}
        label="Pesquisar clientes"
        placeholder="Código, nome, CPF/CNPJ, telefone, e-mail ou tag..."
        clearLabel="Limpar pesquisa"
        value={query.search}
        onChange={search => ask({ search })}
        answered={!loading && !error}
        onGo={load}
      />
      <fieldset className="tabs" aria-label="Filtros">
        <SetFilters of={activeFilters(query)} onChange={ask} />
      </fieldset>
      <FilterPanel list={list} />
      {onNew && (
        <Button icon={Plus} aria-label="Novo cliente" title="Novo cliente" onClick={onNew}>
          <span data-extra>Novo cliente</span>
        </Button>
      )}
      <PopupMenu icon={Ellipsis} label="Importar, exportar e excluir" items={tools} />
    </header>
  )
}
