/*
 * Shows one view of the shop's parts at a time, with figures above it, a filter, paging and a menu
 * of the views. `useFigures` brings the numbers for the figures and the menu, `useView` the query
 * and the rows of the open view. Typing, turning a page, changing its size and picking a view all
 * go through `ask`; the table then follows what was found, not what was asked.
 */
import { useRef } from 'react'
import { useNavigate } from 'react-router'
import { thisRegisterOnly } from '../../../../../common/reports/reach'
import { NextStep } from '../../../../../ui/shell/kit/buttons/NextStep'
import { MenuEntry } from '../../../../../ui/shell/kit/choices/MenuEntry'
import { moneyText } from '../../../../../ui/shell/kit/fields/money-text'
import { Figure } from '../../../../../ui/shell/kit/figures/Figure'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import { EmptyState } from '../../../../../ui/shell/kit/lists/EmptyState'
import { ListSearch } from '../../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../../ui/shell/kit/lists/Table'
import { useListKeys } from '../../../../../ui/shell/kit/lists/use-list-keys'
import type { ViewName } from '../../../main/management/records'
import { useFigures, useView } from './use-view'
import { type Listed, viewColumns, viewNames } from './views'

/**
 * A missing number reads "0", so the figures have something to show before the answer; 1234 reads
 * "1.234".
 */
const whole = (value: number | undefined) => (value ?? 0).toLocaleString('pt-BR')

/** The shop in twelve lists: what lies there, what it brings, for whom, and what is missing. */
export function PartsReportsTab() {
  const figures = useFigures()
  const { query, ask, load, found, rows, loading, error, total, pages } = useView()
  const navigate = useNavigate()
  const search = useRef<HTMLInputElement>(null)
  const corner = useRef<HTMLButtonElement>(null)
  // The filter field and the corner step are handed to the list keys, and page turns by key take
  // the same way through `ask` as the paging below.
  useListKeys({ search, next: corner, turn: { page: query.page, pages, go: page => ask({ page }) } })

  // The empty object lets this line run before the figures are there; all three names are
  // undefined then.
  const { summary, counts, dataScopeLabel } = figures ?? {}
  // What still stands there belongs to the view that was open before.
  const shown = found?.view ?? query.view
  // Spread into each row of the table beside `row` and `place`, so that a cell can set its own row
  // against the whole view or the number of products.
  const about = { total, products: summary?.products ?? 0 }
  // The cast of the columns holds only because `shown` is the view the rows came from; with
  // `query.view` the new columns would meet the old rows while a view loads. The menu does mark
  // `query.view`, so a click shows at once. `place` counts from 0: the row with id 1 gets place 0.
  // An error takes the table's place only when there are no rows; otherwise they stay. The menu's
  // amounts are blank until the counts arrive, unlike the figures above, which start at zero.
  return (
    <main className="split office">
      <div className="work listing">
        <div className="figures">
          <Figure name="PEÇAS / SERVIÇOS">{whole(summary?.products)}</Figure>
          <Figure name="REPOSIÇÃO NECESSÁRIA">{whole(summary?.low_stock)}</Figure>
          <Figure name="VALOR DE CUSTO NO ESTOQUE">{moneyText(summary?.inventory_cost)}</Figure>
          <Figure name="SEM APLICAÇÃO">{whole(counts?.unlinked)}</Figure>
        </div>
        <header className="tools">
          <ListSearch
            field={search}
            label="Filtrar esta visão"
            placeholder="Filtrar esta visão automaticamente..."
            clearLabel="Limpar filtro"
            value={query.search}
            answered={!loading}
            onGo={load}
            onChange={text => ask({ search: text })}
          />
        </header>
        {!rows && error ? (
          <RequestFailed error={error} onRetry={load} />
        ) : (
          <div className="rows" aria-busy={loading || undefined}>
            <Table
              columns={viewColumns[shown] as readonly Column<Listed<unknown>>[]}
              rows={rows?.map(({ id, row }) => ({ row, place: id - 1, ...about }))}
              rowKey={({ place }) => place}
              empty={
                query.search ? (
                  <EmptyState title="Nada encontrado" text="Tente outro nome, código ou marca." />
                ) : (
                  <EmptyState title="Nada nesta visão" text="" />
                )
              }
            />
          </div>
        )}
        <footer className="foot">
          <Pagination
            page={query.page}
            pages={pages}
            total={total}
            pageSize={query.pageSize}
            loading={loading && !found}
            onPage={page => ask({ page })}
            onSize={pageSize => ask({ pageSize })}
          />
        </footer>
      </div>
      <section className="aside parts-views" aria-label="Visões">
        <Head
          title="Gestão completa da Autopeças"
          below={dataScopeLabel === thisRegisterOnly && 'As vendas são só as deste caixa.'}
        />
        <div className="menu">
          {(Object.keys(viewNames) as ViewName[]).map(view => (
            <MenuEntry
              key={view}
              aria-pressed={view === query.view}
              amount={counts ? whole(counts[view]) : ''}
              onClick={() => ask({ view })}
            >
              {viewNames[view]}
            </MenuEntry>
          ))}
        </div>
      </section>
      <NextStep ref={corner} shortcut="Ctrl+Enter" onClick={() => navigate('/reposicao')}>
        Abrir lista de compras
      </NextStep>
    </main>
  )
}
