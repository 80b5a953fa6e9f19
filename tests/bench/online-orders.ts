import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import { heading, note } from './figures'
import { longestWait } from './requests'
import { longestTurn } from './sync/busy'
import { until } from './sync/computer'

const count = 5000

/** A computer that joins a shop hears of all the orders that its site ever had. */
export async function measureOldOrders(line: Line, other: Line, db: Db, cloudUrl: string): Promise<void> {
  heading('Orders from outside the shop')
  for (const address of ['store', `orders/old/${count}`]) await fetch(`${cloudUrl}/${address}`, { method: 'POST' })
  await line.invoke('storefront:provisioning')
  const arrived = until({ db }, `(SELECT count(*) >= ${count} FROM online_order_inbox)`, 90)
  const [ms, floor] = await Promise.all([longestWait(other, arrived), longestTurn(arrived), arrived])
  note({ name: `Longest wait while ${count} old orders arrive`, ms, floor, limit: { ms: 50 } })
}
