import type { KeyboardEvent } from 'react'

const figures = '.work input[inputmode="decimal"]'

/** Ctrl+Enter is the next step from everywhere; Enter alone only where `sendsNothing` does not say otherwise. */
export const stepKeys =
  (sendsNothing: (field: HTMLInputElement) => boolean) =>
  (event: KeyboardEvent<HTMLFormElement>): void => {
    const { target: field, key, ctrlKey, repeat } = event
    if (key !== 'Enter') return
    if (repeat) event.preventDefault()
    else if (ctrlKey) {
      event.preventDefault()
      // It may close the dialog: the corner of the screen behind it must not hear the same key.
      event.stopPropagation()
      event.currentTarget.requestSubmit()
    } else if (field instanceof HTMLInputElement && sendsNothing(field)) {
      event.preventDefault()
      // The next quantity is for the next line, or takes the place of the last one: it is never written behind one.
      const all = [...event.currentTarget.querySelectorAll<HTMLInputElement>(figures)]
      if (!all.includes(field)) return
      field.blur()
      all[all.indexOf(field) + 1]?.focus()
    }
  }
