import { ArrowUp } from 'lucide-react'
import type { KeyboardEvent, MouseEvent, ReactNode } from 'react'
import { Icon } from '../buttons/Icon'
import { EmptyState } from './EmptyState'
import { Skeleton } from './Skeleton'

export type Column<Row> = {
  key: string
  label: ReactNode
  cell(row: Row): ReactNode
  /** A figure: ends at the right. */
  number?: boolean
  sortable?: boolean
  /** A text about as long as those to come, for the time before they are there. */
  like?: string
}

export type Sort = { key: string; descending: boolean }

export type TableProps<Row> = {
  columns: readonly Column<Row>[]
  /** Undefined while the first ones are on their way. */
  rows: readonly Row[] | undefined
  rowKey(row: Row): string | number
  /** A press or Enter on a row; with `onRest` a double press. */
  onOpen?(row: Row): void
  /** The row on which the arrow keys or a press come to rest. */
  onRest?(row: Row): void
  /** A press, where it does more than the arrow keys. */
  onTap?(row: Row): void
  sort?: Sort
  onSort?(sort: Sort): void
  /** Keys of the chosen rows; with `onSelect` each row gets a box. */
  selected?: ReadonlySet<string | number>
  onSelect?(selected: Set<string | number>): void
  /** Those that have a box, where not all of them do. */
  selectable?(row: Row): boolean
  /** Key of the row that stands beside the list with all that is known of it. */
  current?: string | number
  /** Names a row for its box. */
  rowName?(row: Row): string
  /** Names the box of them all, where the rows are one page of several. */
  allName?: string
  empty?: ReactNode
  /** Cells of the sum below, by column. */
  sums?: Record<string, ReactNode>
}

export function Table<Row>(props: TableProps<Row>) {
  const { columns, rows, rowKey, onOpen, onRest, sort, onSort, selected = new Set(), onSelect, sums } = props
  const { selectable = () => true } = props
  const boxes = onSelect ? (rows ?? []).filter(selectable) : []
  const all = boxes.length > 0 && boxes.every(row => selected.has(rowKey(row)))
  const width = columns.length + (onSelect ? 1 : 0)
  const onPress = onRest ?? onOpen
  // Tab goes on from the row that is chosen to what can be done with it: on its way over other rows it would choose those.
  const stop = onRest && rows?.find(row => rowKey(row) === props.current)

  function choose(keys: (string | number)[], on: boolean) {
    const next = new Set(selected)
    for (const key of keys) on ? next.add(key) : next.delete(key)
    onSelect?.(next)
  }

  return (
    <table className="table">
      <thead>
        <tr>
          {onSelect && (
            <td>
              <label className="check">
                <input
                  type="checkbox"
                  aria-label={props.allName ?? 'Selecionar todas'}
                  checked={all}
                  disabled={!boxes.length}
                  onChange={event => choose(boxes.map(rowKey), event.target.checked)}
                />
              </label>
            </td>
          )}
          {columns.map(column => {
            const sorted = sort?.key === column.key
            return (
              <th
                key={column.key}
                scope="col"
                className={column.number ? 'n' : undefined}
                aria-sort={
                  column.sortable ? (sorted ? (sort.descending ? 'descending' : 'ascending') : 'none') : undefined
                }
              >
                {column.sortable ? (
                  <button
                    type="button"
                    onClick={() => onSort?.({ key: column.key, descending: sorted && !sort.descending })}
                  >
                    {column.label}
                    {sorted && <Icon of={ArrowUp} />}
                  </button>
                ) : (
                  column.label
                )}
              </th>
            )
          })}
        </tr>
      </thead>
      <tbody aria-busy={!rows || undefined}>
        {rows?.map(row => {
          const key = rowKey(row)
          const chosen = selected.has(key)
          return (
            <tr
              key={key}
              aria-selected={chosen || key === props.current || undefined}
              tabIndex={onPress ? (stop && stop !== row ? -1 : 0) : undefined}
              onFocus={onRest && (event => event.target === event.currentTarget && onRest(row))}
              onClick={onPress && (event => isOwnPress(event) && (props.onTap ?? onPress)(row))}
              onDoubleClick={onRest && (event => isOwnPress(event) && onOpen?.(row))}
              // With Ctrl, Enter belongs to the step in the corner, which acts on the row that is chosen.
              onKeyDown={onPress && (event => moveOrOpen(event, () => (event.ctrlKey ? onPress : onOpen)?.(row)))}
            >
              {onSelect && (
                <td>
                  {selectable(row) && (
                    <label className="check">
                      <input
                        type="checkbox"
                        aria-label={`Selecionar ${props.rowName?.(row) ?? key}`}
                        checked={chosen}
                        onChange={event => choose([key], event.target.checked)}
                      />
                    </label>
                  )}
                </td>
              )}
              {columns.map(column => (
                <td key={column.key} className={column.number ? 'n' : undefined}>
                  {column.cell(row)}
                </td>
              ))}
            </tr>
          )
        })}
        {!rows &&
          [1, 2, 3, 4, 5].map(line => (
            <tr key={line}>
              {onSelect && <td />}
              {columns.map(column => (
                <td key={column.key} className={column.number ? 'n' : undefined}>
                  <Skeleton>{column.like ?? (column.number ? '000,00' : 'Alguma coisa')}</Skeleton>
                </td>
              ))}
            </tr>
          ))}
        {rows?.length === 0 && (
          <tr className="nothing">
            <td colSpan={width}>{props.empty ?? <EmptyState />}</td>
          </tr>
        )}
      </tbody>
      {sums && rows?.length !== 0 && (
        <tfoot>
          <tr>
            {onSelect && <td />}
            {columns.map(column => (
              <td key={column.key} className={column.number ? 'n' : undefined}>
                {sums[column.key]}
              </td>
            ))}
          </tr>
        </tfoot>
      )}
    </table>
  )
}

/** A press on a box or a button in the row is meant for that alone. */
function isOwnPress(event: MouseEvent): boolean {
  return !(event.target as Element).closest('a, button, input, select, label')
}

/** Enter opens the row, the arrow keys go to its neighbours. */
function moveOrOpen(event: KeyboardEvent<HTMLTableRowElement>, open: () => void) {
  const row = event.currentTarget
  if (event.target !== row) return
  const next = { ArrowDown: row.nextElementSibling, ArrowUp: row.previousElementSibling }[event.key]
  if (event.key !== 'Enter' && next === undefined) return
  event.preventDefault()
  if (event.key === 'Enter') open()
  else if (next instanceof HTMLElement) next.focus()
}
