import type { ReactNode } from 'react'

/** What a field says of the suggestions under it. The focus stays in the field; the arrows move `active`. */
export const suggesting = (listId: string, open: boolean, active: number | undefined) =>
  ({
    role: 'combobox',
    'aria-expanded': open,
    'aria-controls': listId,
    'aria-autocomplete': 'list',
    'aria-activedescendant': open && active !== undefined ? `${listId}-${active}` : undefined,
    autoComplete: 'off',
    spellCheck: false,
  }) as const

/** What was found while somebody types. */
export const Suggestions = <Row,>({
  id,
  label,
  rows,
  rowKey,
  active,
  onPoint,
  onPick,
  children,
}: {
  id: string
  label: string
  rows: readonly Row[]
  rowKey(row: Row): string | number
  /** The one that Enter takes. */
  active: number
  onPoint?(at: number): void
  onPick(row: Row): void
  children(row: Row, isActive: boolean): ReactNode
}) => (
  <div id={id} role="listbox" aria-label={label} className="menu">
    {rows.map((row, at) => (
      <button
        key={rowKey(row)}
        id={`${id}-${at}`}
        type="button"
        role="option"
        tabIndex={-1}
        aria-selected={at === active}
        ref={at === active ? keepInView : undefined}
        onMouseMove={() => onPoint?.(at)}
        onMouseDown={event => event.preventDefault()}
        onClick={() => onPick(row)}
      >
        {children(row, at === active)}
      </button>
    ))}
  </div>
)

const keepInView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' })
