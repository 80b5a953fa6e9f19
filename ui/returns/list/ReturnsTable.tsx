/*
 * Shows the current page of whichever of the three lists is in front. `shelf` picks the columns,
 * the rows, the empty text and what opening a line does, while `tableOf` builds the table they
 * share. Resting on a row stores its id through `list.choose`, and opening one asks `show` for the
 * matching dialog.
 */
import type { ReactNode } from 'react'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import type { ShowDialog } from '../dialogs/types'
import { apartColumns, containerColumns, returnColumns } from './columns'
import type { Returns } from './use-returns'

/**
 * The id is optional in the type, yet `tableOf` relies on it for the key and the choice, so listed
 * rows must have one.
 */
type Row = { id?: number }

/** The list in front. A press shows a line beside it; Enter or a second one does what is next with it. */
export function ReturnsTable({ list, manages, show }: { list: Returns; manages: boolean; show: ShowDialog }) {
  const { rows, shelf, data } = list

  function tableOf<Listed extends Row>(
    columns: readonly Column<Listed>[],
    all: readonly Listed[] | undefined,
    empty: ReactNode,
    onOpen?: (row: Listed) => void,
  ) {
    // The table is keyed by `shelf`, so changing lists mounts a fresh one and no inner state
    // passes between them. `shown` cuts the full list to the current page.
    return (
      <div className={`rows fixed returns ${shelf}`} aria-busy={list.busy || undefined}>
        <Table
          key={shelf}
          columns={columns}
          rows={list.shown(all)}
          rowKey={row => row.id!}
          current={list.chosenId}
          onRest={row => list.choose(row.id!)}
          onOpen={onOpen}
          empty={empty}
        />
      </div>
    )
  }

  if (shelf === 'containers')
    return tableOf(
      containerColumns,
      rows.containers,
      <EmptyState
        title="Nenhum vasilhame pendente"
        text="Quando uma venda com produto retornável for concluída, a pendência aparecerá aqui."
      />,
      row => show({ kind: 'container', row }),
    )
  // No open handler is given here: history lines can be chosen but open no dialog.
  if (shelf === 'history')
    return tableOf(returnColumns, rows.history, <EmptyState title="Nenhuma devolução no período" text="" />)

  // The lists go back a thousand returns; what was set apart before them is still there.
  const older = !list.filtered && (data?.quarantineCount ?? 0) > (rows.quarantine?.length ?? 0)
  // With 12 set apart in the count and 9 in the loaded list, the hint appears. Without `manages`,
  // lines of this list do not open.
  return (
    <>
      {older && <p className="quiet">Há itens mais antigos em quarentena: pesquise pelo produto.</p>}
      {tableOf(
        apartColumns,
        rows.quarantine,
        <EmptyState title="Nenhum produto em quarentena" text="" />,
        manages ? item => show({ kind: 'quarantine', item }) : undefined,
      )}
    </>
  )
}
