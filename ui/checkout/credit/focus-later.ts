/** Puts the focus into a part of the credit dialog that is only being drawn. */
export const focusLater = (selector: string, delay = 50) =>
  setTimeout(() => {
    const field = document.querySelector<HTMLElement>(`.credit-form ${selector}`)
    field?.focus()
    if (field instanceof HTMLInputElement) field.select()
  }, delay)
