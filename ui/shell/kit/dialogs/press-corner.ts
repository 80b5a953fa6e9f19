import type { KeyboardEvent } from 'react'

/** Ctrl+Enter presses a dialog's corner, as on a screen. */
export function pressCorner(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter' || !event.ctrlKey) return
  event.preventDefault()
  if (!event.repeat) event.currentTarget.querySelector<HTMLElement>(':scope > footer > .next')?.click()
}
