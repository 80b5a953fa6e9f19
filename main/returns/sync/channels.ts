/*
 * Offers operators one channel that reports how the outbox of returns stands, open only to those
 * who may decide on losses.
 */
import { byOperator } from '../../access/guards'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ProductReturnEvent } from '../records'
import { authorizeProductReturn } from '../rights'

/** What waits for the cloud, and what it refused. */
function outboxStatus({ pin }: { pin?: string } = {}) {
  // Throws before anything is read.
  authorizeProductReturn('returns_manage', pin)
  const { db } = state
  const count = (status: string) =>
    statement<{ count: number }>(db, 'SELECT count(*) AS count FROM product_return_outbox WHERE status = ?').get(
      status,
    )!.count
  // The counts cover the whole table, while the rows stop at the newest 200 of whatever status.
  return {
    pending: count('pending'),
    failed: count('failed'),
    rows: statement<ProductReturnEvent>(db, 'SELECT * FROM product_return_outbox ORDER BY id DESC LIMIT 200').all(),
  }
}

export const returnSyncChannels = byOperator({ 'returns:outbox-status': outboxStatus })
