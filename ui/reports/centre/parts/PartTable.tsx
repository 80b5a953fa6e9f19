import type { ReactNode } from 'react'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../../shell/kit/lists/Table'

/** A list among others on a page: it scrolls within its own height. */
export function PartTable<Row>({
  above,
  title,
  below,
  columns,
  rows,
  empty = 'Nenhum registro no período',
  children,
}: {
  above?: string
  title: string
  below?: ReactNode
  columns: readonly Column<Row>[]
  rows: readonly Row[]
  empty?: string
  /** What can be done with it. */
  children?: ReactNode
}) {
  return (
    <section className="centre-part">
      <Head above={above} title={title} below={below}>
        {children}
      </Head>
      <div className="rows centre-rows">
        <Table
          columns={columns}
          rows={rows}
          rowKey={row => rows.indexOf(row)}
          empty={<EmptyState title={empty} text="" />}
        />
      </div>
    </section>
  )
}
