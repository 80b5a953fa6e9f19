import { flushSync } from 'react-dom'

/** Puts the focus into the credit dialog as a change leaves it, before the next key comes, however fast that one is. */
export function focusIn(selector: string, change = () => {}): void {
  flushSync(change)
  const field = document.querySelector<HTMLElement>(`.credit-form ${selector}`)
  field?.focus()
  if (field instanceof HTMLInputElement) field.select()
}
