import type { KeyboardEvent } from 'react'
import { leadOnFrom, leadThroughForm } from '../../../shell/kit/fields/next-field'

/** Enter leads from field to field, past a closed list too: the arrows open that. */
export function leadThrough(event: KeyboardEvent): void {
  const { key, ctrlKey, repeat, target } = event
  if (target instanceof HTMLSelectElement && key === 'Enter' && !ctrlKey && !repeat) {
    event.preventDefault()
    leadOnFrom(target)
  } else leadThroughForm(event)
}
