/*
 * Draws one page of records as a table with its paging below, and keeps no state of its own.
 * Resting on a row chooses it in the shared `records`, opening one calls `onOpen`, and the paging
 * passes only the changed field of the query to `ask`.
 */
import type { ReactNode } from 'react'
import type { Page } from '../../../../main/frame/paging'
import type { Listed } from '../../../../ui/service-orders/use-listed'
import { Pagination } from '../../../../ui/shell/kit/lists/Pagination'
import { type Column, Table } from '../../../../ui/shell/kit/lists/Table'
import type { Records } from './use-records'

/** A page of records, and the way to the others below it. */
export function RecordTable<Row extends Listed, Found>({
  className,
  records: { query, ask, busy, chosen, choose },
  page,
  columns,
  onOpen,
  empty,
}: {
  /** How wide its columns are. */
  className: string
  records: Records<Row, Found>
  /**
   * Comes apart from `records`, as what was found there may have another shape than a page.
   */
  page: Page<Row> | undefined
  columns: readonly Column<Row>[]
  onOpen(row: Row): void
  empty: ReactNode
}) {
  // Without a page the paging shows the number that was asked for, one page in all and a total of
  // 0.
  return (
    <>
      <div className={`rows fixed ${className}`} aria-busy={busy || undefined}>
        <Table
          columns={columns}
          rows={page?.rows}
          rowKey={({ id }) => id}
          current={chosen?.id}
          onRest={row => choose(row)}
          onOpen={onOpen}
          empty={empty}
        />
      </div>
      <footer className="foot">
        <Pagination
          page={page?.page ?? query.page}
          pages={page?.pages ?? 1}
          total={page?.total ?? 0}
          pageSize={query.pageSize}
          loading={busy}
          onPage={page => ask({ page })}
          onSize={pageSize => ask({ pageSize })}
        />
      </footer>
    </>
  )
}
