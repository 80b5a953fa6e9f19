import type { KeyboardEvent } from 'react'
import { leadToNextField } from '../../shell/kit/fields/next-field'

const first = '.record-part :is(input, select, textarea, button):enabled'

/**
 * In a dialog that shows one record in parts: Ctrl+Enter presses its corner, Ctrl and a number open a part, and Enter leads
 * from field to field.
 */
export function onRecordKey<Part extends string>(
  event: KeyboardEvent,
  parts: readonly { id: Part }[],
  open: (part: Part) => void,
): void {
  leadToNextField(event)
  if (!event.ctrlKey || event.altKey || event.defaultPrevented) return
  const { currentTarget: dialog } = event
  const wanted = parts[Number(event.key) - 1]
  if (wanted) {
    open(wanted.id)
    // Its fields are there with the next picture.
    requestAnimationFrame(() => dialog.querySelector<HTMLElement>(first)?.focus())
  }
  if (event.key === 'Enter' && !event.repeat) dialog.querySelector<HTMLElement>('footer > .next')?.click()
  if (wanted || event.key === 'Enter') event.preventDefault()
}
