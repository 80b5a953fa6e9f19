import type { ComponentProps } from 'react'
import { normalizeAccountEmail } from '../../../../common/email'

/** An e-mail that is right while it is typed: no blanks, no capitals, no accents. */
export function EmailInput(field: ComponentProps<'input'>) {
  return (
    <input
      name="email"
      className="input"
      // A field of type "email" hides the blanks at its ends from the program, and the person would keep seeing them.
      type="text"
      inputMode="email"
      spellCheck={false}
      {...field}
      onInput={event => {
        const input = event.currentTarget
        const email = normalizeAccountEmail(input.value)
        if (email === input.value) return
        const caret = normalizeAccountEmail(input.value.slice(0, input.selectionStart ?? undefined)).length
        input.value = email
        input.setSelectionRange(caret, caret)
      }}
    />
  )
}
