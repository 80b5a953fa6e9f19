/*
 * Measures how long other requests wait while a crowd of old orders comes in from the cloud, then
 * how fast the program lists, searches and changes orders. The second part copies the orders that
 * arrived in the first, so it can only run once they are all there.
 */
import type { Db } from '../../main/database/connection'
import type { Line } from '../program/line'
import type { Bystander } from './bystander'
import { heading, note, time } from './figures'
import { longestTurn } from './sync/busy'
import { until } from './sync/computer'

const count = 5000

/** A computer that joins a shop hears of all the orders that its site ever had. */
export async function measureOldOrders(line: Line, other: Bystander, db: Db, cloudUrl: string): Promise<void> {
  heading('Orders from outside the shop')
  for (const address of ['store', `orders/old/${count}`]) await fetch(`${cloudUrl}/${address}`, { method: 'POST' })
  await line.invoke('storefront:provisioning')
  // Not awaited yet: both watchers need the promise while it is still pending.
  const arrived = until({ db }, `(SELECT count(*) >= ${count} FROM online_order_inbox)`, 90)
  const [ms, floor] = await Promise.all([other.longestWait(arrived), longestTurn(arrived), arrived])
  note({ name: `Longest wait while ${count} old orders arrive`, ms, floor, limit: { ms: 50 } })
  await measureOrders(line, db)
}

const many = 20_000

/** The store's orders after some busy years. */
async function measureOrders(line: Line, db: Db): Promise<void> {
  const columns = db
    .prepare<[], string>("SELECT name FROM pragma_table_info('online_order_inbox') WHERE name <> 'remote_id'")
    .pluck()
    .all()
    .join()
  // 20,000 / 5000 - 1 gives three copies of each order. Order 42 becomes 1000042, 2000042 and
  // 3000042, which stay clear of the originals as long as those are below a million.
  const copies = JSON.stringify(Array.from({ length: many / count - 1 }, (_, at) => at + 1))
  db.exec(`INSERT INTO online_order_inbox (remote_id, ${columns})
    SELECT copy.value * 1000000 + remote_id, ${columns} FROM online_order_inbox, json_each('${copies}') copy
    WHERE remote_id < 1000000`)
  // More ids than the 40 runs below, so that each run changes an order of its own.
  const ids = db
    .prepare<[], number>('SELECT remote_id FROM online_order_inbox ORDER BY random() LIMIT 60')
    .pluck()
    .all()
  const list = (filter: object) => time(20, () => line.invoke('storefront:orders', filter))
  note({ name: `storefront:orders, of ${many}`, ms: await list({}), limit: { ms: 50 } })
  note({ name: 'storefront:orders, searched', ms: await list({ search: 'teles' }), limit: { ms: 50 } })
  const take = (run: number) => line.invoke('storefront:order-action', { id: ids[run], action: 'ready' })
  note({ name: 'storefront:order-action', ms: await time(40, take), limit: { ms: 50 } })
}
