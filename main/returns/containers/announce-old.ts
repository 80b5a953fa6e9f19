import type { Fields } from '../../../common/fields'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { now } from '../../frame/clock'
import { returnCustomerKey } from '../keys'
import type { CustomerReturnable } from '../records'
import { announceContainers } from './events'

/**
 * Containers sold before the other computers could be told of them: each gets its customer's key, and is sent where
 * somebody has it still or brought it back. One that was cancelled meanwhile is of no interest to anybody.
 */
export function announceOldContainers(db: Db): void {
  const stamp = now()
  const old = statement<CustomerReturnable>(
    db,
    "SELECT * FROM customer_returnables WHERE COALESCE(customer_key, '') = '' ORDER BY id",
  ).all()
  for (const owed of old) {
    const customer = statement<Fields>(db, 'SELECT * FROM customers WHERE id = ?').get(owed.customer_id)
    const key = returnCustomerKey(customer ?? { ...owed, id: owed.customer_id })
    const known = statement<CustomerReturnable>(
      db,
      `UPDATE customer_returnables SET customer_key = ?,
         sale_sync_uuid = COALESCE(NULLIF(sale_sync_uuid, ''), (SELECT sync_uuid FROM sales WHERE id = sale_id), '')
       WHERE id = ? RETURNING *`,
    ).get(key, owed.id)!
    const told = statement(db, 'SELECT 1 FROM product_return_outbox WHERE return_sync_uuid = ?').get(owed.sync_uuid)
    if (owed.status !== 'cancelled' && owed.sync_status !== 'synced' && !told) announceContainers(known, stamp)
  }
}
