import { type ComponentProps, useLayoutEffect, useRef, useState } from 'react'
import { moneyText, parseMoneyInput } from './money-text'

export type MoneyInputProps<Empty = never> = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'type' | 'defaultValue'
> & {
  value: number | Empty | null | undefined
  /** Told with every readable keystroke, and once more when the field is left. */
  onValueChange(value: number | Empty): void
  /** The value of an emptied field. Without it, an emptied field goes back to what it held. */
  emptyValue?: Empty
  /** More than two for unit costs. */
  decimals?: number
  min?: number
  ariaLabel?: string
  /** For the one sum that a dialog is about. */
  large?: boolean
}

export function MoneyInput<Empty = never>({
  value,
  onValueChange,
  emptyValue,
  name = '',
  decimals: places = 2,
  min = 0,
  ariaLabel = 'Valor em dinheiro',
  className = '',
  readOnly = false,
  large,
  ...field
}: MoneyInputProps<Empty>) {
  const decimals = Math.max(2, places)
  const [text, setText] = useState<string | null>(null)
  // Beside the state: leaving the field comes before the last keystroke is drawn.
  const now = useRef({ editing: false, typed: false, pressed: false, text: '', valueAtFocus: value })
  const input = useRef<HTMLInputElement | null>(null)
  const editing = text !== null
  if (!now.current.editing) now.current.valueAtFocus = value

  // Before the next key can come: the first one replaces the amount.
  useLayoutEffect(() => {
    if (editing && !now.current.typed && input.current === document.activeElement) input.current?.select()
  }, [editing])

  function start(element: HTMLInputElement) {
    if (readOnly || now.current.editing) return
    input.current = element
    const initial = Number(value) ? moneyText(value, decimals, false) : ''
    now.current = { editing: true, typed: false, pressed: false, text: initial, valueAtFocus: value }
    setText(initial)
  }

  /** The typed amount, the value of an emptied field, or nothing. */
  function read(): number | Empty | undefined {
    return parseMoneyInput(now.current.text, min, decimals) ?? (now.current.text.trim() ? undefined : emptyValue)
  }

  function type(typed: string) {
    const next = typed.replace(/[^\d,.-]/g, '')
    Object.assign(now.current, { editing: true, typed: true, text: next })
    setText(next)
    const amount = read()
    if (amount !== undefined) onValueChange(amount)
  }

  function stop() {
    if (readOnly || !now.current.editing) return
    const { typed, valueAtFocus } = now.current
    const amount = read()
    Object.assign(now.current, { editing: false, typed: false, text: '' })
    setText(null)
    if (typed) onValueChange(amount === undefined ? (valueAtFocus as number | Empty) : amount)
  }

  const held = now.current.typed ? (parseMoneyInput(now.current.text, min, decimals) ?? value) : value

  return (
    <span className={large ? 'input money large' : 'input money'}>
      R$
      {name && <input type="hidden" name={name} value={String(held ?? '')} />}
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        type="text"
        inputMode="decimal"
        aria-label={ariaLabel}
        className={`currency-number-input ${className}`.trim()}
        readOnly={readOnly}
        value={text ?? moneyText(value, decimals)}
        onFocus={event => {
          start(event.currentTarget)
          field.onFocus?.(event)
        }}
        onMouseDown={event => {
          field.onMouseDown?.(event)
          const { editing, typed, pressed } = now.current
          if (readOnly || (editing && (typed || pressed))) return
          // A press would put the caret where it falls. The first one only means the field: all of it stays selected.
          event.preventDefault()
          event.currentTarget.focus()
          event.currentTarget.select()
          now.current.pressed = true
        }}
        onClick={event => {
          start(event.currentTarget)
          field.onClick?.(event)
        }}
        onChange={event => type(event.target.value)}
        onBlur={event => {
          stop()
          field.onBlur?.(event)
        }}
        onKeyDown={event => {
          field.onKeyDown?.(event)
          if (event.defaultPrevented || readOnly) return
          if (event.key === 'Enter') event.currentTarget.blur()
          if (event.key === 'Escape') {
            const { valueAtFocus, editing } = now.current
            Object.assign(now.current, { editing: false, typed: false, text: '' })
            setText(null)
            if (editing) onValueChange(valueAtFocus as number | Empty)
            event.currentTarget.blur()
          }
        }}
      />
    </span>
  )
}
