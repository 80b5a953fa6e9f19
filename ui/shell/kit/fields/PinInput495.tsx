import { type ComponentProps, type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from 'react'

/**
 * Nobody mends hidden figures: whoever points at them, or has them refused, types them anew. What was typed behind the old
 * ones would be a PIN that nobody knows.
 */
export const typedAnew = {
  onMouseDown(event: MouseEvent<HTMLInputElement>) {
    event.preventDefault()
    event.currentTarget.focus()
    event.currentTarget.select()
  },
  onKeyDown({ key, currentTarget }: KeyboardEvent<HTMLInputElement>) {
    // `select` would take the focus back from where Enter has led.
    if (key === 'Enter') currentTarget.setSelectionRange(0, currentTarget.value.length)
  },
}

/** The PIN field: hidden until one asks to see it. Every option of a text field passes through. */
export function PinInput495({
  className = '',
  type: _,
  refusal,
  ...field
}: ComponentProps<'input'> & {
  /** What the last try was told about this PIN: the next keys are for it. Empty when it was about something else. */
  refusal?: string | false
}) {
  const [visible, setVisible] = useState(false)
  const box = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    if (!refusal) return
    const input = box.current!.querySelector('input')!
    input.focus()
    input.select()
  }, [refusal])
  return (
    <span ref={box} className={`input pin pin-field495 ${className}`.trim()}>
      <input
        inputMode="numeric"
        maxLength={8}
        {...field}
        type={visible ? 'text' : 'password'}
        onMouseDown={visible ? undefined : typedAnew.onMouseDown}
        onKeyDown={event => {
          field.onKeyDown?.(event)
          if (!visible) typedAnew.onKeyDown(event)
        }}
      />
      <button
        type="button"
        className="caption pin-visibility495"
        // Behind a PIN Tab leads on: what is typed on this button would be lost.
        tabIndex={-1}
        aria-label={visible ? 'Ocultar PIN' : 'Mostrar PIN'}
        aria-pressed={visible}
        disabled={field.disabled}
        onMouseDown={event => event.preventDefault()}
        onClick={() => setVisible(!visible)}
      >
        {visible ? 'Ocultar' : 'Mostrar'}
      </button>
    </span>
  )
}
