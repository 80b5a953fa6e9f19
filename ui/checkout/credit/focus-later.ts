import { hasTypedSince } from '../../shell/words/focus'

/** Puts the focus into a part of the credit dialog that is only being drawn, unless somebody writes there already. */
export function focusLater(selector: string, delay = 50) {
  const asked = performance.now()
  return setTimeout(() => {
    const field = document.querySelector<HTMLElement>(`.credit-form ${selector}`)
    if (!field || hasTypedSince(asked)) return
    field.focus()
    if (field instanceof HTMLInputElement) field.select()
  }, delay)
}
