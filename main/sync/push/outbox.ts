/*
 * Hands out unsent stock changes and notes their arrival. A change keeps its key in sync_key until
 * an acknowledgement names that key, so one whose answer was lost is offered again instead of
 * being taken for a new one.
 */
import { textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { state } from '../../frame/state'
import { ensureSharedCatalogKeys } from '../catalog/product-binding'
import { raiseStockOverlayAckRevision } from './ack-revision'
import { readStockAgain } from './stock-read'
import { retireUntold, type StockMovement, unsentAdjustments } from './travel'

/** The next changes of stock to be sent, each with the key that it keeps until it has arrived. */
export async function prepareStockMovementOutbox(limit = 500): Promise<StockMovement[]> {
  await ensureSharedCatalogKeys()
  const { db } = state
  return db
    .transaction(() => {
      retireUntold()
      // No number, or zero, becomes 500; otherwise the limit is held between 1 and 2000, so -3
      // gives 1 and 9000 gives 2000.
      const offered = unsentAdjustments(Math.min(2000, Math.max(1, Math.trunc(limit) || 500)))
      const offer = statement(
        db,
        'UPDATE stock_adjustments SET sync_key = ?, sync_attempts = sync_attempts + 1 WHERE id = ?',
      )
      // The key is stored before anything is sent; without it a later acknowledgement would find
      // no row.
      for (const { id, movementKey } of offered) offer.run(movementKey, id)
      return offered.map(({ id: _, ...movement }) => movement)
    })
    .immediate()
}

const mostKeys = 5000

const distinct = (keys: readonly unknown[]): string[] =>
  [...new Set(keys.map(textOf))].filter(Boolean).slice(0, mostKeys)

/** Notes which changes arrived, and that the cloud's stock is to be read again. Answers how many. */
export function acknowledgeStockMovementOutbox(movementKeys: readonly unknown[], stamp = now()): number {
  const keys = distinct(movementKeys)
  if (!keys.length) return 0
  const { db } = state
  const confirmed = db
    .transaction(() => {
      // Rows already stamped are passed over, so the same acknowledgement given twice counts 0 the
      // second time.
      const { changes } = statement(
        db,
        `UPDATE stock_adjustments SET synced_at = ?
         WHERE sync_eligible = 1 AND (synced_at IS NULL OR synced_at = '') AND sync_key IN (SELECT value FROM json_each(?))`,
      ).run(stamp, JSON.stringify(keys))
      if (changes) readStockAgain()
      return changes
    })
    .immediate()
  // Raised only after the commit, and not for an acknowledgement that changed nothing.
  if (confirmed) raiseStockOverlayAckRevision()
  return confirmed
}
