import type { Db } from '../../../../main/database/connection'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { closeRoutes } from '../routes/close'

const settled = new WeakSet<Db>()

/** A sale that is cancelled ends its order with it. Orders from before that were told of it when somebody next looked. */
export function endOrdersOfCancelledSales(): void {
  const { db } = state
  if (settled.has(db)) return
  const ended = statement(
    db,
    `UPDATE gas_orders522 SET status = 'cancelled', payment_state = 'cancelled', cancelled_at = @stamp,
       updated_at = @stamp, version = version + 1,
       cancel_reason = COALESCE(NULLIF(cancel_reason, ''), 'Venda vinculada cancelada ou estornada no PDV')
     WHERE status <> 'cancelled' AND sale_id IN (SELECT id FROM sales WHERE status IN ('cancelled', 'refunded'))`,
  ).run({ stamp: now() })
  if (ended.changes) closeRoutes(now())
  settled.add(db)
}
