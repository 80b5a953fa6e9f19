import { LedgerCorner } from '../ledger/chosen/LedgerCorner'
import type { MarkedReceivables } from './CustomerReceivablesPanel'

/** The step that fits the ticked receivables, in the corner of the page around them. */
export const MarkedCorner = ({ of: marked }: { of: MarkedReceivables | undefined }) => (
  <LedgerCorner type="receivable" inDialog entries={marked?.entries ?? []} act={(...step) => marked?.act(...step)} />
)
