/*
 * Puts one page of rows, or the failure that kept it from coming, above a footer with sums and
 * page buttons. A failure replaces the table only while there are no rows; rows that are there
 * stay visible. Turning the page goes through the list's own ask, and a retry through its load.
 */
import type { ReactNode } from 'react'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../shell/kit/lists/Table'
import type { PagedList } from '../../shell/use-paged-list'

/** A page of a list, or why there is none, and the way to the others. */
export function PagedTable<Row extends { id: number }>({
  list: { query, ask, load, loading, error, rows, total, pages },
  columns,
  chosen,
  onChoose,
  onOpen,
  empty,
  sums,
}: {
  list: PagedList<Row>
  columns: Column<Row>[]
  /**
   * The id of a row, to match what rowKey gives the table.
   */
  chosen: number
  onChoose(row: Row): void
  onOpen(row: Row): void
  empty: ReactNode
  sums?: ReactNode
}) {
  return (
    <>
      {!rows && error ? (
        <RequestFailed error={error} onRetry={load} />
      ) : (
        <div className="rows fixed" aria-busy={loading || undefined}>
          <Table
            columns={columns}
            rows={rows}
            rowKey={({ id }) => id}
            current={chosen}
            onRest={onChoose}
            onOpen={onOpen}
            empty={empty}
          />
        </div>
      )}
      <footer className="foot">
        {sums}
        <Pagination
          page={query.page}
          pages={pages}
          total={total}
          pageSize={query.pageSize}
          loading={loading && !rows}
          onPage={page => ask({ page })}
        />
      </footer>
    </>
  )
}
