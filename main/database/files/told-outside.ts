import type { Db } from '../connection'
import { sqliteReadSetting } from './sqlite-file'

/** What the online store has of this shop's goods, and how far its orders were told here. */
export type ToldOutside = {
  store: string
  goods: { product_id: number; photos: string }[]
  orders: number
}

export const nothingTold: ToldOutside = { store: '', goods: [], orders: 0 }

/** An older copy may lack it. */
const has = (db: Db, table: string, column: string): boolean =>
  db.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column) !== undefined

export function readTold(db: Db): ToldOutside {
  const goods = has(db, 'storefront_told_products', 'photos_due')
    ? db.prepare<[], ToldOutside['goods'][number]>('SELECT product_id, photos FROM storefront_told_products').all()
    : []
  // An order that nobody was told of yet is still news.
  const untold = has(db, 'online_order_inbox', 'announced_at')
    ? db.prepare<[], number>('SELECT min(remote_id) FROM online_order_inbox WHERE announced_at IS NULL').pluck().get()
    : null
  const newest = Number(sqliteReadSetting(db, 'online_orders_live_last_id')) || 0
  return { store: sqliteReadSetting(db, 'storefront_told_store'), goods, orders: untold ? untold - 1 : newest }
}

/**
 * In a restored database: the store sells at the prices of the replaced one, and has goods that came after the copy. All of
 * them are told anew, so that it follows what stands here now; and what was ordered since isn't cooked a second time.
 */
export function keepTold(db: Db, { store, goods, orders }: ToldOutside): void {
  const write = db.prepare('INSERT OR REPLACE INTO settings (key, value) VALUES (?, ?)')
  write.run('online_orders_told_id', String(orders))
  write.run('storefront_told_categories', '')
  if (store) write.run('storefront_told_store', store)
  // A step that waited then has gone since, it may be: whoever sends it asks first.
  if (has(db, 'online_order_outbox', 'attempts')) db.exec('UPDATE online_order_outbox SET attempts = max(attempts, 1)')
  if (!has(db, 'storefront_told_products', 'photos_due')) return
  db.exec("UPDATE storefront_told_products SET version = '', photos_due = photos_due + (photos <> '')")
  // A photo may have been chosen or taken away since.
  const tell = db.prepare(
    `INSERT INTO storefront_told_products (product_id, photos, photos_due) VALUES (@product_id, @photos, @photos <> '')
     ON CONFLICT (product_id) DO UPDATE SET photos = @photos, photos_due = max(photos_due, @photos <> '')`,
  )
  for (const one of goods) tell.run(one)
}
