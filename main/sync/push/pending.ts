import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { pendingReturns } from '../../returns/sync/sync'
import { countUnsentAdjustments } from './stock/travel'

/** What waits for the cloud. */
export const pendingCounts = (): { sales: number; returns: number; stockMovements: number } => ({
  sales: statement<number>(state.db, "SELECT count(*) FROM sales WHERE COALESCE(synced_at, '') = ''")
    .pluck()
    .get() as number,
  returns: pendingReturns(),
  stockMovements: countUnsentAdjustments(),
})
