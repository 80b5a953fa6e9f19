/*
 * Shows the rows of a report result as a table with search, column choice, sorting and pages,
 * below the folded sections of that result. Rows pass through shownRows with the view from the
 * store, and what the reader changes goes back into that store. Product reports differ from the
 * others: their page, page count and total come with the result, and turning a page changes the
 * selection instead of the view. The way from a row to its record comes from reportRowAction and
 * is offered only where the shell's menu has that screen.
 */
import { ArrowUpRight } from 'lucide-react'
import { useMemo, useRef } from 'react'
import type { Fields } from '../../../common/fields'
import type { ReportColumn, ReportResult } from '../../../common/reports/result'
import { isProductReport } from '../../../common/reports/types'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useShell } from '../../shell/layout/shell'
import { GeneralDetails } from '../centre/general/GeneralDetails'
import { useFollow } from '../frame/use-follow'
import { ReportCell } from '../run/ReportCell'
import { shownRows } from '../run/shown-rows'
import { setSelection, setView, useReports } from '../store'
import { ColumnPicker } from './ColumnPicker'
import { reportRowAction } from './row-action'
import { Sections } from './Sections'
import { StockTools } from './StockTools'
import { useSlow } from './use-slow'

/**
 * Typed as unknown so that includes takes a column's type as it is, undefined too, without a cast.
 */
const figures: readonly unknown[] = ['money', 'number', 'percent']

/** What the answer is made of, row by row, each with the way to its record. */
export function ResultTable({ type, result }: { type: string; result: ReportResult }) {
  const view = useReports(state => state.view)
  // A refresh that ends before useSlow's delay marks neither the section nor the pagination as
  // busy.
  const busy = useSlow(useReports(state => state.refreshing))
  const products = isProductReport(type)
  const place = useRef<HTMLElement>(null)
  // Taken out of the view to serve as the memo's dependencies, so that choosing other columns
  // doesn't search and sort again. If shownRows comes to read one more field of the view, that
  // field has to join the list, or the rows go stale.
  const { search, sort, page, pageSize } = view
  // biome-ignore lint/correctness/useExhaustiveDependencies: the other fields of the view change no row.
  const shown = useMemo(() => shownRows(type, result, view), [type, result, search, sort, page, pageSize])
  // A product report counts the rows of all its pages: 50 rows in hand with a total of 240 give
  // 240. Elsewhere it is what the search found, so 3 hits among 50 rows give 3 and the pagination
  // goes away.
  const total = products ? (result.total ?? result.rows.length) : shown.found.length
  const toRow = useRowAction(type)
  // The order is that of the view, not of the result. A chosen key that the result doesn't have is
  // dropped, so a choice may outlive the columns it was made for.
  const columns = view.columns.flatMap(key => {
    const column = result.columns.find(column => column.key === key)
    return column ? [columnOf(column, result.rows, !products)] : []
  })
  // Outside product reports the column for opening a record appears only if at least one row on
  // this page leads somewhere.
  const leadOn = products || shown.rows.some(toRow)
  // Splits at the last colon, as sortReportRows does: "total:desc" gives "total" and "desc", and a
  // key with a colon of its own stays whole. An empty sort leaves the direction undefined.
  const [sortKey = '', direction] = sort.split(/:(?=[^:]*$)/)

  // A new page size comes with page 1, because the old page may be gone: 45 rows have a fifth page
  // at 10 each, but only one at 50.
  function turn(change: { page: number; pageSize?: number }) {
    products ? setSelection(change) : setView(change)
    // The pagination stands below the table, so without this the reader would begin the new page
    // at its end.
    place.current?.scrollIntoView({ block: 'start' })
  }

  return (
    <>
      {result.sections?.map(section => (
        <Sections key={section.title} of={section} />
      ))}
      {type === 'general_complete' && <GeneralDetails />}
      <section ref={place} className="report-rows" aria-label="Registros" aria-busy={busy || undefined}>
        <div className="tools">
          <SearchInput
            label={products ? 'Buscar nesta página' : 'Buscar no resultado'}
            placeholder="Venda, operador, cliente, produto, valor..."
            shortcut="Ctrl+F"
            value={search}
            onChange={search => setView({ search, page: 1 })}
          />
          <small className="quiet" role="status">
            {shown.found.length} de {result.rows.length} linha(s)
          </small>
          {type === 'inventory_balance' && <StockTools result={result} />}
          <ColumnPicker type={type} result={result} />
        </div>
        {type === 'inventory_balance' && (
          <p className="caption quiet">
            Quantidades mantêm a unidade do produto. Para comparar KG, UN ou metros, selecione a mesma unidade.
          </p>
        )}
        {result.selectedFilters?.map(({ label, value }) => (
          <p key={label} className="caption quiet">
            {label}: {value}
          </p>
        ))}
        <div className={leadOn ? 'rows lead-on' : 'rows'}>
          <Table
            columns={leadOn ? [...columns, openColumn(toRow, products)] : columns}
            rows={shown.rows}
            rowKey={row => shown.rows.indexOf(row)}
            sort={sort ? { key: sortKey, descending: direction === 'desc' } : undefined}
            // The third press gives the report its own order back.
            onSort={({ key, descending }) =>
              setView({ page: 1, sort: sort === `${key}:desc` ? '' : `${key}:${descending ? 'desc' : 'asc'}` })
            }
            empty={
              search ? (
                <EmptyState
                  title="Nada encontrado nesta pesquisa"
                  text="Limpe a busca ou procure por outro nome, número ou valor."
                />
              ) : (
                <EmptyState
                  title="Nenhum dado neste período"
                  text="Altere datas, filtros ou clique em outros produtos e fornecedores."
                />
              )
            }
          />
        </div>
        {total > 10 && (
          <Pagination
            page={products ? (result.page ?? 1) : shown.page}
            pages={products ? (result.pages ?? 1) : shown.pages}
            total={total}
            pageSize={products ? (result.pageSize ?? pageSize) : pageSize}
            loading={busy}
            onPage={page => turn({ page })}
            onSize={pageSize => turn({ page: 1, pageSize })}
          />
        )}
      </section>
    </>
  )
}

/**
 * A column without a type counts as a figure if the first row holds a number there; later rows are
 * not looked at, and without rows it stays text. Product reports pass false for sortable, since
 * sorting here would order only the page in hand.
 */
const columnOf = (column: ReportColumn, rows: readonly Fields[], sortable: boolean): Column<Fields> => ({
  key: column.key,
  label: column.label,
  // Counts have no type of their own.
  number: figures.includes(column.type) || (!column.type && typeof rows[0]?.[column.key] === 'number'),
  sortable,
  cell: row => <ReportCell row={row} column={column} />,
})

/**
 * Product rows leave the cell to ReportCell, under the key "actions" that dataColumns keeps out of
 * the ordinary columns. Other rows get a button, or a dash where there is no way on.
 */
const openColumn = (toRow: ReturnType<typeof useRowAction>, products: boolean): Column<Fields> => ({
  key: 'actions',
  label: 'Abrir',
  cell: row => {
    if (products) return <ReportCell row={row} column={{ key: 'actions', label: 'Abrir' }} />
    const action = toRow(row)
    return action ? <IconButton icon={ArrowUpRight} label={action.label} onClick={action.run} /> : '—'
  },
})

/** The way from a row to its record, for who may open that screen. */
function useRowAction(type: string) {
  // The hooks run once here; the function given back uses none, so it can be called for any number
  // of rows.
  const follow = useFollow()
  const { menu } = useShell('menu')
  return (row: Fields) => {
    const action = reportRowAction(type, row)
    // The menu knows screens without their query, so "/vendas?sale=7" is looked up as "/vendas",
    // while follow still gets the whole route.
    const path = action?.route.split('?')[0]
    if (!action || !menu.some(({ route }) => route === path)) return undefined
    return { label: action.label, run: () => follow(action.route) }
  }
}
