import { Minus, Plus } from 'lucide-react'
import { type ComponentProps, useEffect, useRef, useState } from 'react'
import { IconButton } from '../buttons/IconButton'
import { cleanNumberText, numberText, readNumber } from './number-text'

export type NumberInputProps = Omit<
  ComponentProps<'input'>,
  'value' | 'onChange' | 'min' | 'max' | 'step' | 'type' | 'defaultValue'
> & {
  value: number | null | undefined
  /** Told with every readable keystroke, and always when the field is left. */
  onValueChange(value: number): void
  decimals?: number
  /** 0 unless told otherwise; `null` is no lower bound. */
  min?: number | null
  max?: number
  ariaLabel?: string
  /** Puts less and more at the sides, for a quantity that fingers change. */
  step?: number
  large?: boolean
}

export function NumberInput({
  value,
  onValueChange,
  name = '',
  decimals = 3,
  min = 0,
  max,
  ariaLabel = 'Valor numérico',
  className = '',
  readOnly = false,
  step,
  large,
  ...field
}: NumberInputProps) {
  const rules = { min: min ?? undefined, max, decimals }
  const [text, setText] = useState<string | null>(null)
  // Beside the state: leaving the field comes before the last keystroke is drawn.
  const now = useRef({ editing: false, text: '', valueAtFocus: value })
  const input = useRef<HTMLInputElement | null>(null)
  const editing = text !== null
  if (!now.current.editing) now.current.valueAtFocus = value

  useEffect(() => {
    if (!editing) return
    const frame = requestAnimationFrame(() => {
      if (input.current === document.activeElement) input.current?.select()
    })
    return () => cancelAnimationFrame(frame)
  }, [editing])

  function start(element: HTMLInputElement) {
    if (readOnly || now.current.editing) return
    input.current = element
    const initial = Number(value) ? String(value).replace('.', ',') : ''
    now.current = { editing: true, text: initial, valueAtFocus: value }
    setText(initial)
  }

  function type(typed: string) {
    const next = cleanNumberText(typed)
    Object.assign(now.current, { editing: true, text: next })
    setText(next)
    const number = readNumber(next, rules)
    if (number !== null) onValueChange(number)
  }

  /** Ends the typing with the number that stands there, or with the one that stood there before. */
  function stop(restore = false) {
    if (readOnly || !now.current.editing) return
    const number = restore ? null : readNumber(now.current.text, rules)
    Object.assign(now.current, { editing: false, text: '' })
    setText(null)
    onValueChange(number ?? now.current.valueAtFocus ?? 0)
  }

  const by = (change: number) => onValueChange(readNumber(String((Number(value) || 0) + change), rules) ?? 0)
  const off = readOnly || field.disabled
  const held = editing ? readNumber(now.current.text, rules) : null

  return (
    <span className={['input', step && 'stepper', large && 'large'].filter(Boolean).join(' ')}>
      {name && <input type="hidden" name={name} value={String(held ?? value ?? 0)} />}
      {step && <IconButton icon={Minus} label="Diminuir" disabled={off} onClick={() => by(-step)} />}
      <input
        autoComplete="off"
        spellCheck={false}
        {...field}
        type="text"
        inputMode="decimal"
        aria-label={ariaLabel}
        className={`smart-number-input ${className}`.trim()}
        readOnly={readOnly}
        value={text ?? numberText(value, decimals)}
        onFocus={event => {
          start(event.currentTarget)
          field.onFocus?.(event)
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
          if (event.key === 'Escape') stop(true)
          if (event.key === 'Enter' || event.key === 'Escape') event.currentTarget.blur()
        }}
      />
      {step && <IconButton icon={Plus} label="Aumentar" disabled={off} onClick={() => by(step)} />}
    </span>
  )
}
