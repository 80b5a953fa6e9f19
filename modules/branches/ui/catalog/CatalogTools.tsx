/*
 * Draws the row of filters above a catalog and holds no state of its own. Each control shows a
 * value from the `catalog` hook and hands a change straight back to it. The text, category and
 * stock filters go through `ask` with one field at a time, while company and kind go through
 * `setSource` and `setKind`, which also reset the filters and empty the selection. The mode
 * decides which selects are drawn.
 */
import type { RefObject } from 'react'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { PartsMenu } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'
import type { Kind } from './rows'
import type { Catalog } from './use-catalog'

/**
 * The empty value of the category select already means all categories, so records whose category
 * has no name need a value of their own. It lands in `query.category` and travels as it stands
 * with the search and with the copy plan, so it can't be changed here alone.
 */
const noCategory = '__uncategorized534'

/** From which company, and what of it. */
export function CatalogTools({
  screen,
  catalog,
  field,
  disabled,
}: {
  screen: Branches
  catalog: Catalog
  field: RefObject<HTMLInputElement | null>
  disabled: boolean
}) {
  // `found` is undefined until an answer for the current company and kind is there; until then the
  // category select offers only its first option.
  const { mode, kind, source, companies, query, ask, found, loading } = catalog
  // In stock mode no kind select is drawn and the kind starts as products, so the category select
  // is there too. In copy mode it goes away for customers and suppliers.
  const isProducts = kind === 'products'
  return (
    <header className="tools branch-tools">
      <ListSearch
        field={field}
        label="Busca rápida"
        placeholder={isProducts ? 'Nome, código, marca ou variação' : 'Nome, documento ou telefone'}
        value={query.search}
        disabled={disabled}
        answered={!loading}
        onGo={catalog.load}
        onChange={search => ask({ search })}
      />
      <select
        className="input"
        aria-label={mode === 'stock' ? 'De onde sai' : 'Copiar da loja'}
        value={source}
        disabled={disabled}
        onChange={event => catalog.setSource(event.target.value)}
      >
        {mode === 'copy' && <option value="">Selecione a loja de origem</option>}
        {companies.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </select>
      {mode === 'copy' && (
        <select
          className="input"
          aria-label="Tipo de cadastro"
          value={kind}
          disabled={disabled}
          onChange={event => catalog.setKind(event.target.value as Kind)}
        >
          <option value="products">Produtos</option>
          <option value="customers">Clientes</option>
          <option value="suppliers">Fornecedores</option>
        </select>
      )}
      {isProducts && (
        <select
          className="input"
          aria-label="Categoria"
          value={query.category}
          disabled={disabled}
          onChange={event => ask({ category: event.target.value })}
        >
          <option value="">Todas as categorias</option>
          {found?.categories.map(({ name, total }) => (
            <option key={name} value={name || noCategory}>
              {name || 'Sem categoria'} ({total})
            </option>
          ))}
        </select>
      )}
      {mode === 'stock' && (
        <select
          className="input"
          aria-label="Estoque"
          value={query.stock}
          disabled={disabled}
          data-extra
          onChange={event => ask({ stock: event.target.value })}
        >
          <option value="all">Todos</option>
          <option value="positive">Com estoque</option>
          <option value="zero">Sem estoque</option>
        </select>
      )}
      <PartsMenu screen={screen} />
    </header>
  )
}
