import { FileText } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { Notice } from '../../shell/kit/notices/Notice'
import { answers } from '../later'
import { allConflicts, filtersInvoices, type StatusFilter, toggledStock } from './filters'
import type { ProductList } from './use-product-list'

/** Which products are listed: by category and state, and by what asks for somebody's attention. */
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
  const { query, ask, categories, conflicts, lowStock, expiry } = list
  const toggle = (stock: 'low' | 'expired' | 'expiring') => ask(toggledStock(query, stock))
  const counter = (stock: 'low' | 'expired' | 'expiring', name: string, count: number | undefined, type?: string) =>
    count !== undefined && (
      <button type="button" className={type} aria-pressed={query.stock === stock} onClick={() => toggle(stock)}>
        {name} <b>{count}</b>
      </button>
    )
  return (
    <>
      <div className="tools">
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
        <select
          className="input"
          aria-label="Status"
          value={query.status}
          onChange={event => ask({ status: event.target.value as StatusFilter })}
        >
          <option value="active">Produtos ativos</option>
          <option value="inactive">Produtos desativados</option>
          <option value="all">Ativos e desativados</option>
        </select>
        {answers['fiscal:purchase:filter-options'] && (
          <Button
            look="ghost"
            icon={FileText}
            aria-pressed={filtersInvoices(query)}
            aria-expanded={invoices}
            onClick={() => onInvoices(!invoices)}
          >
            Notas{query.invoiceIds.length > 0 && ` (${query.invoiceIds.length})`}
          </Button>
        )}
        <fieldset className="tabs" aria-label="Avisos de estoque">
          <button type="button" data-extra={!query.stock || undefined} onClick={() => ask({ stock: '' })}>
            {query.stock ? 'Limpar filtro de estoque' : 'Produtos no filtro'} <b>{list.total}</b>
          </button>
          {counter('low', 'Estoque baixo', lowStock)}
          {counter('expired', 'Vencidos', expiry && (expiry.totals.expired ?? 0), 'loss')}
          {counter('expiring', 'A vencer', expiry && (expiry.totals.soon ?? 0))}
        </fieldset>
      </div>
      {conflicts > 0 && (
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
      )}
    </>
  )
}
