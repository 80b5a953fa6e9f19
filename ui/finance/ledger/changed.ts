import { firePageEvent, usePageEvent } from '../../shell/page-events'

const changed = 'finance-ledger-changed'

/** Says that bills were paid, edited or removed: whatever shows them reads them again. */
export const ledgerChanged = (): void => firePageEvent(changed)

export const useLedgerChange = (hear: () => void): void => usePageEvent(changed, hear)
