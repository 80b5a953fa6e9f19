/*
 * Lists the stock before, added and after for each row, 100 to a page, under headings given by the
 * caller. It adds nothing up: the three amounts come ready in the row, and only the page number is
 * kept here.
 */
import { type ReactNode, useState } from 'react'
import { numberText } from '../../shell/kit/fields/number-text'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../shell/kit/lists/Table'

export type Balance = {
  name: string
  hint?: ReactNode
  unit: string
  before: number
  added: number
  after: number
}

const pageSize = 100

/** What a delivery makes of the stock, thing by thing. */
export function BalanceTable({
  labels: [before, added, after],
  rows,
}: {
  labels: [before: string, added: string, after: string]
  rows: readonly Balance[]
}) {
  // Pages count from 1, offsets from 0.
  const [page, turn] = useState(1)
  const first = (page - 1) * pageSize
  const amount = (quantity: number, { unit }: Balance) => `${numberText(quantity, 6)} ${unit}`
  // The place in the whole list, not on the page, is number and key at once: the first row of page
  // 2 is 100 + 0 + 1 = 101. A row has no id, and names may repeat.
  const columns: Column<Balance & { at: number }>[] = [
    { key: 'at', label: '', cell: row => <span className="quiet">{String(row.at).padStart(2, '0')}</span> },
    {
      key: 'name',
      label: 'Produto',
      cell: row => (
        <span className="two">
          {row.name}
          {row.hint && <small>{row.hint}</small>}
        </span>
      ),
    },
    { key: 'before', label: before, number: true, cell: row => amount(row.before, row) },
    { key: 'added', label: added, number: true, cell: row => `+ ${amount(row.added, row)}` },
    { key: 'after', label: after, number: true, cell: row => <b>{amount(row.after, row)}</b> },
  ]
  return (
    <>
      <Table
        columns={columns}
        rows={rows.slice(first, first + pageSize).map((row, at) => ({ ...row, at: first + at + 1 }))}
        rowKey={row => row.at}
      />
      {rows.length > pageSize && (
        <Pagination
          page={page}
          pages={Math.ceil(rows.length / pageSize)}
          total={rows.length}
          pageSize={pageSize}
          onPage={turn}
        />
      )}
    </>
  )
}
