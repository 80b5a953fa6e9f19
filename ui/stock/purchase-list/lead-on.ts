import type { KeyboardEvent } from 'react'
import { leadToNextField } from '../../shell/kit/fields/next-field'

/** Expiry and lot need not be typed, but are lost if Enter passes them by: it leads to each field, and receives nothing. */
export function leadThroughArrival(event: KeyboardEvent): void {
  // There it chooses what was found.
  if ((event.target as Element).role !== 'combobox') leadToNextField(event)
}
