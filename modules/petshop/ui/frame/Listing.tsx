import { type ReactNode, type RefObject, useEffect, useRef } from 'react'
import { ListSearch } from '../../../../ui/shell/kit/lists/ListSearch'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import type { PagedList } from '../../../../ui/shell/use-paged-list'

/** Its search has words of its own; a list that comes whole has one page. */
export type SearchedList<Row> = Omit<PagedList<Row>, 'ask'> & { ask(change: { search?: string; page?: number }): void }

/** A list of the pet shop that one works on all day: what is asked above it, one line for each record, its pages below. */
export function Listing<Row extends { id: number }>({
  name,
  className = '',
  list,
  field,
  tools,
  columns,
  chosen,
  onChoose,
  onOpen,
  empty,
  counts,
}: {
  /** What is listed: "Contratos". */
  name: string
  /** How wide its columns are. */
  className?: string
  list: SearchedList<Row>
  /** Its search; a short list does without. */
  field?: RefObject<HTMLInputElement | null>
  /** What stands beside the search. */
  tools: ReactNode
  columns: readonly Column<Row>[]
  chosen: number
  onChoose(id: number): void
  onOpen?(row: Row): void
  empty: ReactNode
  /** What it comes to, before its pages. */
  counts?: ReactNode
}) {
  const { query, ask, rows, loading, error, load } = list
  const lines = useRef<HTMLDivElement>(null)
  const isListed = rows?.some(({ id }) => id === chosen)
  // Whoever is led to a record sees its line; one that was pressed is seen already.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each record.
  useEffect(() => {
    const line = isListed ? lines.current?.querySelector('[aria-selected]') : null
    if (line !== document.activeElement) line?.scrollIntoView({ block: 'center' })
  }, [isListed, chosen])
  return (
    <div className="work listing">
      <header className="tools">
        {field ? (
          <ListSearch
            field={field}
            label={`Pesquisar em ${name.toLowerCase()}`}
            placeholder={`Pesquisar em ${name.toLowerCase()}...`}
            value={query.search}
            onChange={search => ask({ search })}
            answered={!loading}
            onGo={load}
          />
        ) : (
          <h2>{name}</h2>
        )}
        {tools}
      </header>
      {!rows && error ? (
        <RequestFailed error={error} onRetry={load} />
      ) : (
        <div ref={lines} className={`rows fixed petshop-rows ${className}`.trim()} aria-busy={loading || undefined}>
          <Table
            columns={columns}
            rows={rows}
            rowKey={({ id }) => id}
            current={chosen}
            onRest={({ id }) => onChoose(id)}
            onOpen={onOpen}
            empty={empty}
          />
        </div>
      )}
      <footer className="foot">
        {counts}
        <Pagination
          page={query.page}
          pages={list.pages}
          total={list.total}
          pageSize={query.pageSize}
          loading={loading && !rows}
          onPage={page => ask({ page })}
        />
      </footer>
    </div>
  )
}
