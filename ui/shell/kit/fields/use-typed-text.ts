import { type ComponentProps, useLayoutEffect, useRef, useState } from 'react'
import { codeInNumber, longestNumber } from '../../scanner/codes'

type Handlers = Pick<ComponentProps<'input'>, 'onFocus' | 'onMouseDown' | 'onClick' | 'onBlur' | 'onKeyDown'>

export type Typing<Value> = {
  value: Value
  readOnly: boolean
  /** How the value stands in the field when the typing begins. */
  plain(): string
  /** What is kept of a typed text. */
  clean(typed: string): string
  /** The value that a text means, if it means one. */
  read(text: string): Value | undefined
  onValue(value: Value): void
  handlers: Handlers
}

/**
 * A field that shows its value as the program writes it, and a text as somebody types it. The first key replaces what
 * stood there, however fast it follows the press or the focus.
 */
export function useTypedText<Value>({ value, readOnly, plain, clean, onValue, handlers, ...typing }: Typing<Value>) {
  // A barcode is no price and no quantity: read into a figure, it means nothing.
  const isCode = (text: string) => codeInNumber(text, text, longestNumber) !== ''
  const read = (text: string) => (isCode(text) ? undefined : typing.read(text))
  const [drawn, setDrawn] = useState<string | null>(null)
  // Beside the state: leaving the field comes before the last keystroke is drawn.
  const now = useRef({ editing: false, typed: false, pressed: false, text: '', valueAtFocus: value })
  const input = useRef<HTMLInputElement | null>(null)
  const editing = drawn !== null
  if (!now.current.editing) now.current.valueAtFocus = value
  // A value that arrives while nobody has typed yet is the one that stands there.
  const currentText = () => (now.current.typed ? now.current.text : plain())
  const text = editing ? currentText() : null

  // Before the next key can come.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text loses the selection.
  useLayoutEffect(() => {
    if (editing && !now.current.typed && input.current === document.activeElement) input.current?.select()
  }, [editing, text])

  function start(element: HTMLInputElement) {
    if (readOnly || now.current.editing) return
    input.current = element
    now.current = { editing: true, typed: false, pressed: false, text: '', valueAtFocus: value }
    // What is drawn now: emptying the field must be a change, or the page keeps the old text.
    setDrawn(plain())
  }

  /** Ends the typing with the value that stands there, or with the one that stood there before. */
  function stop(restore = false) {
    if (readOnly || !now.current.editing) return
    const { typed, valueAtFocus } = now.current
    const meant = restore ? undefined : read(currentText())
    Object.assign(now.current, { editing: false, typed: false, text: '' })
    setDrawn(null)
    if (typed) onValue(meant === undefined ? valueAtFocus : meant)
  }

  const typed: ComponentProps<'input'> = {
    onFocus(event) {
      start(event.currentTarget)
      handlers.onFocus?.(event)
    },
    onMouseDown(event) {
      handlers.onMouseDown?.(event)
      const { editing, typed, pressed } = now.current
      if (readOnly || (editing && (typed || pressed))) return
      // A press would put the caret where it falls. The first one only means the field: all of it stays selected.
      event.preventDefault()
      event.currentTarget.focus()
      event.currentTarget.select()
      now.current.pressed = true
    },
    onClick(event) {
      start(event.currentTarget)
      handlers.onClick?.(event)
    },
    onChange(event) {
      const next = clean(event.target.value)
      Object.assign(now.current, { editing: true, typed: true, text: next })
      setDrawn(next)
      const meant = read(next)
      if (meant !== undefined) onValue(meant)
      // Its first figures were taken for a number.
      else if (isCode(next)) onValue(now.current.valueAtFocus)
    },
    onBlur(event) {
      stop()
      handlers.onBlur?.(event)
    },
    onKeyDown(event) {
      handlers.onKeyDown?.(event)
      if (event.defaultPrevented || readOnly) return
      if (event.key === 'Escape') stop(true)
      if (event.key === 'Enter' || event.key === 'Escape') event.currentTarget.blur()
    },
  }
  const meant = now.current.typed ? read(now.current.text) : undefined
  return {
    text,
    /** What a form is given meanwhile. */
    held: meant === undefined ? value : meant,
    typed,
  }
}
