import type { ReactNode, RefObject } from 'react'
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
  list,
  field,
  tools,
  columns,
  chosen,
  onChoose,
  onOpen,
  empty,
}: {
  /** What is listed: "contratos". */
  name: string
  list: SearchedList<Row>
  field: RefObject<HTMLInputElement | null>
  /** What stands beside the search. */
  tools: ReactNode
  columns: readonly Column<Row>[]
  chosen: number
  onChoose(id: number): void
  onOpen?(row: Row): void
  empty: ReactNode
}) {
  const { query, ask, rows, loading, error, load } = list
  return (
    <div className="work listing">
      <header className="tools">
        <ListSearch
          field={field}
          label={`Pesquisar em ${name}`}
          placeholder={`Pesquisar em ${name}...`}
          value={query.search}
          onChange={search => ask({ search })}
          answered={!loading}
          onGo={load}
        />
        {tools}
      </header>
      {!rows && error ? (
        <RequestFailed error={error} onRetry={load} />
      ) : (
        <div className="rows fixed petshop-rows" aria-busy={loading || undefined}>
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
