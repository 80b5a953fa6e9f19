import type { KeyboardEvent } from 'react'
import { leadOnFrom } from '../../../shell/kit/fields/next-field'

/**
 * For a dialog with a form of which most may stay empty: Enter leads from field to field and saves nothing before the
 * corner. Ctrl+Enter saves from everywhere, also where Enter begins a new line.
 */
export function leadThrough(event: KeyboardEvent): void {
  const { key, ctrlKey, repeat, defaultPrevented, target } = event
  const isField = target instanceof HTMLInputElement || target instanceof HTMLSelectElement
  // Held down, the press would go through all of them, and save.
  if (key !== 'Enter' || defaultPrevented || !(isField || ctrlKey || repeat)) return
  event.preventDefault()
  if (repeat) return
  if (ctrlKey) (target as Element).closest('form')?.querySelector<HTMLElement>('footer [type="submit"]')?.click()
  else leadOnFrom(target as Element)
}
