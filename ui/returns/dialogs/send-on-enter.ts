import type { KeyboardEvent } from 'react'

/** Enter sends the form from a figure, too, which it leaves. In a longer text it begins a line, and Ctrl+Enter sends. */
export function sendOnEnter({ key, ctrlKey, repeat, defaultPrevented, target }: KeyboardEvent): void {
  if (key !== 'Enter' || repeat || defaultPrevented) return
  const isFigure = target instanceof HTMLInputElement && target.inputMode === 'decimal'
  if (isFigure || (ctrlKey && target instanceof HTMLTextAreaElement)) target.form?.requestSubmit()
}
