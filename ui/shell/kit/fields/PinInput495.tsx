import { type ComponentProps, useState } from 'react'

/** The PIN field: hidden until one asks to see it. Every option of a text field passes through. */
export function PinInput495({ className = '', type: _, ...field }: ComponentProps<'input'>) {
  const [visible, setVisible] = useState(false)
  return (
    <span className={`input pin pin-field495 ${className}`.trim()}>
      <input
        inputMode="numeric"
        maxLength={8}
        {...field}
        type={visible ? 'text' : 'password'}
        onKeyDown={event => {
          field.onKeyDown?.(event)
          // Nobody mends hidden figures: if they are refused, what is typed takes their place.
          if (event.key === 'Enter' && !visible) event.currentTarget.select()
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
