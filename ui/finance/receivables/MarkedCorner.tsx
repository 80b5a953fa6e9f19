import type { KeyboardEvent } from 'react'
import { LedgerCorner } from '../ledger/chosen/LedgerCorner'
import type { MarkedReceivables } from './CustomerReceivablesPanel'

/** The step that fits the ticked receivables, in the corner of the page around them. */
export const MarkedCorner = ({ of: marked }: { of: MarkedReceivables | undefined }) => (
  <LedgerCorner type="receivable" inDialog entries={marked?.entries ?? []} act={(...step) => marked?.act(...step)} />
)

/** For the dialog around them: Ctrl+Enter presses its corner, as on a screen. */
export function pressCorner(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'Enter' || !event.ctrlKey) return
  event.preventDefault()
  if (!event.repeat) event.currentTarget.querySelector<HTMLElement>(':scope > footer > .next')?.click()
}
