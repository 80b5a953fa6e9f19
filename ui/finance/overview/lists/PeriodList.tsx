/*
 * Draws a paged table for one question about the period, with a side column and a corner button
 * that follow the chosen row. Two pieces of state drive it, the key of the chosen row and the page
 * asked for; the row and the real page are worked out from them at each render. Resting on a row
 * chooses it, and column and corner are then called with it, or with undefined when nothing is
 * chosen.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { NextStep, type NextStepProps } from '../../../shell/kit/buttons/NextStep'
import { Pagination } from '../../../shell/kit/lists/Pagination'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { type Column, Table } from '../../../shell/kit/lists/Table'
import { useListKeys } from '../../../shell/kit/lists/use-list-keys'
import { FiguresState, Question } from '../Question'
import type { Figures } from '../use-figures'

const pageSize = 50

/** What is behind a figure of the period, line by line; the column holds what is chosen, or what all of it comes to. */
export function PeriodList<Row>({
  figures,
  tabs,
  question,
  className,
  columns,
  rows,
  rowKey,
  empty,
  onOpen,
  column,
  corner,
}: {
  figures: Figures
  tabs: ReactNode
  question: string
  className: string
  columns: readonly Column<Row>[]
  /** Undefined while they are on their way. */
  rows: readonly Row[] | undefined
  /**
   * Has to be unique among the rows and stable across reloads, since the choice is kept by this
   * key alone.
   */
  rowKey(row: Row): string | number
  empty: ReactNode
  onOpen?(row: Row): void
  column(chosen: Row | undefined, leave: () => void): ReactNode
  corner(chosen: Row | undefined): NextStepProps
}) {
  const [chosenKey, choose] = useState<string | number>()
  const [asked, turn] = useState(1)
  const next = useRef<HTMLButtonElement>(null)
  // Searched in all rows and not just the page shown, so turning the page keeps the choice. If the
  // row is gone after a reload, chosen becomes undefined and the summary returns.
  const chosen = rows?.find(row => rowKey(row) === chosenKey)
  const leave = () => choose(undefined)
  // 120 rows give 3 pages, none give 1. More than one page implies that rows exist, which the
  // footer relies on for rows!.length.
  const pages = Math.max(1, Math.ceil((rows?.length ?? 0) / pageSize))
  // A list that shrinks from 120 rows to 60 while page 3 is asked for shows page 2 instead of an
  // empty one.
  const page = Math.min(asked, pages)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another question begins at its first page.
  useEffect(() => turn(1), [figures.asked])
  useListKeys({ next, turn: { page, pages, go: turn }, onClear: leave })
  const { onClick, ...step } = corner(chosen)

  return (
    <>
      <div className="work listing period-list">
        {tabs}
        <Question words={question} figures={figures} />
        {!rows && figures.error ? (
          <RequestFailed error="Não foi possível atualizar os indicadores." onRetry={figures.reload} />
        ) : (
          <div className={`rows fixed ${className}`} aria-busy={figures.former || undefined}>
            <Table
              columns={columns}
              rows={rows?.slice((page - 1) * pageSize, page * pageSize)}
              rowKey={rowKey}
              current={chosen && chosenKey}
              onRest={row => choose(rowKey(row))}
              onOpen={onOpen}
              empty={empty}
            />
          </div>
        )}
        <footer className="foot">
          <FiguresState of={figures} />
          {pages > 1 && !figures.error && (
            <Pagination page={page} pages={pages} total={rows!.length} pageSize={pageSize} onPage={turn} />
          )}
        </footer>
      </div>
      {column(chosen, leave)}
      <NextStep ref={next} shortcut="Ctrl+Enter" onClick={onClick} {...step} />
    </>
  )
}
