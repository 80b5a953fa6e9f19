import { ensureSharedCatalogKeys } from '../../../catalog/keys/product-binding'
import { statement } from '../../../database/statements'
import { state } from '../../../frame/state'
import { readStockAgain } from './read-again'
import { retireUntold, type StockMovement, unsentAdjustments } from './travel'

const most = 500

/** The next changes of stock to be sent, each with the key that it keeps until it has arrived. */
export async function prepareStockMovementOutbox(): Promise<StockMovement[]> {
  await ensureSharedCatalogKeys()
  const { db } = state
  return db
    .transaction(() => {
      retireUntold()
      const offered = unsentAdjustments(most)
      const offer = statement(
        db,
        'UPDATE stock_adjustments SET sync_key = ?, sync_attempts = sync_attempts + 1 WHERE id = ?',
      )
      for (const { id, movementKey } of offered) offer.run(movementKey, id)
      return offered.map(({ id: _, ...movement }) => movement)
    })
    .immediate()
}

/** Notes which changes arrived, and that the cloud's stock is to be read again. Answers how many. */
export function acknowledgeStockMovementOutbox(movementKeys: readonly string[], stamp: string): number {
  if (!movementKeys.length) return 0
  const { db } = state
  return db
    .transaction(() => {
      const { changes } = statement(
        db,
        `UPDATE stock_adjustments SET synced_at = ?
         WHERE sync_eligible = 1 AND (synced_at IS NULL OR synced_at = '') AND sync_key IN (SELECT value FROM json_each(?))`,
      ).run(stamp, JSON.stringify(movementKeys))
      if (changes) readStockAgain()
      return changes
    })
    .immediate()
}
