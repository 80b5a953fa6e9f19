import type { KeyboardEvent, ReactNode } from 'react'
import { moneyText, parseMoneyInput } from '../../../shell/kit/fields/money-text'
import { numberText, readNumber } from '../../../shell/kit/fields/number-text'
import { typeInto } from '../../../shell/kit/fields/type-into'
import { useTypedText } from '../../../shell/kit/fields/use-typed-text'

type FrameProps = {
  /** Not saved yet. */
  changed?: boolean
  /** Gives way in a small window. */
  extra?: boolean
  number?: boolean
  /** What is wrong with the value. */
  error?: string
}
type CellProps<Value> = FrameProps & { label: string; name?: string; value: Value; onChange(value: Value): void }

const Cell = ({ changed, extra, number, error, children }: FrameProps & { children: ReactNode }) => (
  <td className={number ? 'n' : undefined} data-changed={changed || undefined} data-extra={extra || undefined}>
    {children}
    {error && <small role="alert">{error}</small>}
  </td>
)

/** A text in a table of many. */
export const TextCell = ({
  label,
  name,
  value,
  onChange,
  placeholder,
  holdsCode,
  ...frame
}: CellProps<string> & {
  placeholder?: string
  /** What a scanner reads takes the place of the code before. */
  holdsCode?: boolean
}) => (
  <Cell {...frame}>
    <input
      aria-label={label}
      name={name}
      autoComplete="off"
      placeholder={placeholder}
      data-codes={holdsCode}
      aria-invalid={!!frame.error || undefined}
      value={value}
      onChange={event => onChange(event.target.value)}
    />
  </Cell>
)

/** A figure in a table of many: typed as in its larger fields. */
export function FigureCell({
  label,
  name,
  value,
  onChange,
  decimals = 2,
  money = false,
  least = 0,
  ...frame
}: CellProps<number> & {
  decimals?: number
  money?: boolean
  /** Null where it may be less than nothing, as a stock that was sold before it came in. */
  least?: number | null
}) {
  const written = money ? moneyText(value, decimals) : numberText(value, decimals)
  const { text, typed } = useTypedText<number>({
    value,
    readOnly: false,
    plain: () => (value ? String(value).replace('.', ',') : ''),
    // A minus stays to be seen: without it "-4" would be 4.
    clean: typed => typed.replace(/[^\d,.-]/g, ''),
    read: text =>
      (money ? parseMoneyInput(text, 0, decimals) : readNumber(text, { min: least ?? undefined, decimals })) ??
      (text.trim() ? undefined : 0),
    onValue: onChange,
    handlers: {},
  })
  return (
    <Cell {...frame} number>
      <input
        {...typed}
        aria-label={label}
        name={name}
        type="text"
        inputMode="decimal"
        autoComplete="off"
        aria-invalid={!!frame.error || undefined}
        value={text ?? written}
      />
    </Cell>
  )
}

/**
 * The arrow keys go along a column; Insert adds a row, Ctrl+D repeats what stands above. From the last cell Enter leads to
 * `more`, the button that adds one: the next size, typed at once, would change what stands below the table.
 */
export function moveInCells(event: KeyboardEvent<HTMLElement>, add: () => void, more?: HTMLElement | null): void {
  // The list of suggestions under a field has taken the key.
  if (event.defaultPrevented) return
  const cell = (event.target as Element).closest('td')
  if (event.key === 'Insert') {
    event.preventDefault()
    add()
    return
  }
  const row = cell?.closest('tr')
  if (!cell || !row || !(event.target instanceof HTMLInputElement)) return
  const fieldIn = (other: Element | null | undefined) =>
    other?.children[cell.cellIndex]?.querySelector<HTMLInputElement>('input')
  const rows = [...event.currentTarget.querySelectorAll('tr[data-variant]')]
  if (more && event.key === 'Enter' && !event.ctrlKey && row === rows.at(-1)) {
    const cells = [...row.querySelectorAll('input')].filter(other => other.checkVisibility())
    if (event.target !== cells.at(-1)) return
    event.preventDefault()
    more.focus()
    return
  }
  const at = rows.indexOf(row)
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key]
  if (step) {
    event.preventDefault()
    fieldIn(rows[at + step])?.focus()
  } else if (event.ctrlKey && event.key.toLowerCase() === 'd') {
    event.preventDefault()
    const above = fieldIn(rows[at - 1])
    if (above) typeInto(event.target, above.value)
  }
}
