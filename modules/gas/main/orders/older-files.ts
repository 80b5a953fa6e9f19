import type { Db } from '../../../../main/database/connection'
import { deliveryOrders } from '../../../../main/database/schema/deliveries'
import { createTable } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { now } from '../../../../main/frame/clock'
import { state } from '../../../../main/frame/state'
import { closeRoutes } from '../routes/close'

/**
 * A customer who is deleted leaves finished orders behind. Older tables insist on one, and SQLite cannot relax a column:
 * such a table is written anew. The number of an order that is gone is never given again.
 */
export function letOrdersOutliveCustomers(db: Db): void {
  const insists = db
    .prepare(`SELECT 1 FROM pragma_table_info('gas_orders522') WHERE name = 'customer_id' AND "notnull" = 1`)
    .get()
  if (!insists) return
  const columns = Object.keys(deliveryOrders.columns).join(', ')
  db.exec('ALTER TABLE gas_orders522 RENAME TO gas_orders_before')
  createTable(db, deliveryOrders)
  db.exec(`
    INSERT INTO gas_orders522 (${columns}) SELECT ${columns} FROM gas_orders_before;
    UPDATE sqlite_sequence SET seq = (SELECT seq FROM sqlite_sequence WHERE name = 'gas_orders_before')
      WHERE name = 'gas_orders522';
    DROP TABLE gas_orders_before`)
}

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
