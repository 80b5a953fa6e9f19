import type { KeyboardEvent } from 'react'

/** In a dialog that shows one record in parts: Ctrl+Enter presses its corner, Ctrl and a number open a part. */
export function onRecordKey<Part extends string>(
  event: KeyboardEvent,
  parts: readonly { id: Part }[],
  open: (part: Part) => void,
): void {
  if (!event.ctrlKey || event.altKey || event.defaultPrevented) return
  const wanted = parts[Number(event.key) - 1]
  if (wanted) open(wanted.id)
  if (event.key === 'Enter' && !event.repeat) event.currentTarget.querySelector<HTMLElement>('footer > .next')?.click()
  if (wanted || event.key === 'Enter') event.preventDefault()
}
