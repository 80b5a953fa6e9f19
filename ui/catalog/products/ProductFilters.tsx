/*
 * Offers the filters of the product list and the notices that go with them. Nothing is filtered
 * here: each control reads `list.query` and passes a partial change to `list.ask`, so the query
 * stays the one source of what is shown. The stock alerts are worked out once in `alertsOf` and
 * drawn twice, as segments in the popup and as menu entries beside the list. `CodeConflicts` uses
 * the same stock field to switch between the repeated codes and the whole list.
 */
import { FileText } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { ChoiceField } from '../../shell/kit/fields/ChoiceField'
import { SetFilters } from '../../shell/kit/lists/SetFilters'
import { Notice } from '../../shell/kit/notices/Notice'
import {
  activeFilters,
  allConflicts,
  filtersInvoices,
  type StatusFilter,
  type StockFilter,
  toggledStock,
} from './filters'
import type { ProductList } from './use-product-list'

/**
 * Pairs of query value and visible text, in the order in which they are offered.
 */
const states: readonly [StatusFilter, string][] = [
  ['active', 'Produtos ativos'],
  ['inactive', 'Produtos desativados'],
  ['all', 'Ativos e desativados'],
]

/** Which products are listed: the category, what else is set, and all the rest behind one button. */
export function ProductFilters({
  list,
  invoices,
  onInvoices,
}: {
  list: ProductList
  /** The supplier invoices stand in the column, to be ticked. */
  invoices: boolean
  onInvoices(shown: boolean): void
}) {
  // The category is asked for by its name, not by its id, so the select matches `query.category`
  // by text. Categories with a parent are left out, and deactivated ones can still be picked, with
  // a suffix that is not part of the value.
  const { query, ask, categories } = list
  // The popup is controlled from here because a button inside it has to close it.
  const [open, setOpen] = useState(false)
  // For the segments, `stock` is emptied in the query given to `toggledStock`, so a pick is judged
  // as if no alert were set yet. The empty choice skips that function and just resets the field.
  return (
    <>
      <select
        className="input"
        aria-label="Categoria"
        value={query.category}
        onChange={event => ask({ category: event.target.value })}
      >
        <option value="">Todas as categorias</option>
        {categories
          .filter(({ parent_id }) => !parent_id)
          .map(({ id, name, active }) => (
            <option key={id} value={name}>
              {active === 0 ? `${name} (desativada)` : name}
            </option>
          ))}
      </select>
      <fieldset className="tabs" aria-label="Filtros">
        <SetFilters of={activeFilters(query)} onChange={ask} />
      </fieldset>
      <PopupPanel label="Filtros" name="Filtros de produtos" className="product-filters" open={open} onOpen={setOpen}>
        <ChoiceField label="Status" value={query.status} choices={states} onChange={status => ask({ status })} />
        <Segmented
          label="Avisos de estoque"
          value={query.stock}
          choices={[
            { value: '' as StockFilter, label: 'Todos' },
            ...alertsOf(list).map(([value, name, count]) => ({ value, label: `${name} • ${count}` })),
          ]}
          onChange={stock => ask(stock ? toggledStock({ ...query, stock: '' }, stock) : { stock: '' })}
        />
        <Button
          icon={FileText}
          aria-pressed={filtersInvoices(query)}
          aria-expanded={invoices}
          onClick={() => {
            // Pressing a button in the panel does not change `open` by itself, so it is set before
            // the column changes.
            setOpen(false)
            // A second press hides the column again. Invoices already ticked stay in the query,
            // and their number stays on the button.
            onInvoices(!invoices)
          }}
        >
          Notas{query.invoiceIds.length > 0 && ` (${query.invoiceIds.length})`}
        </Button>
      </PopupPanel>
    </>
  )
}

/**
 * The first member is both the React key and the value asked for. In the list built below, an
 * unknown figure leaves its alert out, while a known 0 still shows, as 'Estoque baixo • 0'; expiry
 * totals that are absent count as 0.
 */
type Alert = readonly [stock: StockFilter, name: string, count: number]

/** What asks for somebody's attention, as far as it is known. */
const alertsOf = ({ lowStock, expiry }: ProductList): Alert[] => [
  ...(lowStock === undefined ? [] : [['low', 'Estoque baixo', lowStock] as const]),
  ...(expiry
    ? ([
        ['expired', 'Vencidos', expiry.totals.expired ?? 0],
        ['expiring', 'A vencer', expiry.totals.soon ?? 0],
      ] as const)
    : []),
]

/** The same beside the list, as long as no product stands there. */
export const StockAlerts = ({ list }: { list: ProductList }) => (
  <div className="menu">
    {alertsOf(list).map(([stock, name, count]) => (
      <MenuEntry key={stock} amount={String(count)} onClick={() => list.ask(toggledStock(list.query, stock))}>
        {name}
      </MenuEntry>
    ))}
  </div>
)

/** Two products that answer to the same code: the till would sell either. */
export function CodeConflicts({ list: { query, ask, conflicts } }: { list: ProductList }) {
  // Neither an unknown number nor 0 draws a notice.
  if (!conflicts) return null
  return (
    <Notice type="warning" className="conflicts">
      <b>{conflicts} produtos com códigos repetidos</b>
      <br />
      Os cadastros estão preservados. Confira o PLU, código interno ou barras destacado em cada produto.{' '}
      {query.stock === 'duplicates' ? (
        <Button look="ghost" onClick={() => ask({ stock: '' })}>
          Mostrar todos os produtos
        </Button>
      ) : (
        <Button look="ghost" onClick={() => ask(allConflicts)}>
          Ver todos os conflitos
        </Button>
      )}
    </Notice>
  )
}
