/*
 * Fills the shop with a restaurant's tables and times the board, one long tab and the sending of
 * that tab. `furnish` replaces all tables and their lines, so it must run before any of the
 * figures. The long tab is read once and then sent over and over, each time in the state that the
 * last answer gave.
 */
import type { Db } from '../../main/database/connection'
import type { SavedTab } from '../../main/tables/types'
import type { Line } from '../program/line'
import { heading, note, time } from './figures'

/** Seated at a long table, with a tab of their own. */
const longTab = { id: 300, lines: 60 }

/** A restaurant of 300 tables, every second one in service with 20 lines; ten products of the long tab are deleted. */
export function furnish(db: Db): void {
  // Only the head of a statement: `numbers(3)` gives the rows 1, 2 and 3 to the INSERT that
  // follows it.
  const numbers = (count: number) =>
    `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`
  // These values must keep the order of `columns` after `table_id`. Name, barcode and price are
  // copied into the line, so it keeps them when the product changes.
  const line = "p.id, p.name, COALESCE(p.barcode, ''), 1, p.price, p.price, strftime('%Y-%m-%dT%H:%M:%fZ'), ''"
  const columns =
    'table_id, product_id, item_name, product_barcode, quantity, unit_price, total, created_at, updated_at'
  // Even tables are occupied. Table 2 gets products 141 to 160, table 4 gets 181 to 200, so no two
  // of them share goods; table 300 is left out there and gets products 40001 to 40060. The first
  // ten of those are retired last: done earlier, their lines would be made with an empty barcode.
  // A product id that doesn't exist gives no line, as the join drops it.
  db.exec(`BEGIN;
    DELETE FROM restaurant_table_items; DELETE FROM restaurant_tables;
    ${numbers(300)} INSERT INTO restaurant_tables (id, code, name, status, sort_order, created_at, updated_at)
      SELECT n, n, 'Mesa ' || n, iif(n % 2, 'available', 'occupied'), n, '', '' FROM numbers;
    ${numbers(20)} INSERT INTO restaurant_table_items (${columns})
      SELECT t.id, ${line} FROM restaurant_tables t, numbers JOIN products p ON p.id = 100 + t.id * 20 + n
      WHERE t.status = 'occupied' AND t.id <> ${longTab.id};
    ${numbers(longTab.lines)} INSERT INTO restaurant_table_items (${columns})
      SELECT ${longTab.id}, ${line} FROM numbers JOIN products p ON p.id = 40000 + n;
    UPDATE products SET active = 0, barcode = NULL, sku = '', cloud_payload_hash = '', cloud_synced_at = '',
      deleted_at = strftime('%Y-%m-%dT%H:%M:%fZ'), updated_at = strftime('%Y-%m-%dT%H:%M:%fZ')
      WHERE id BETWEEN 40001 AND 40010;
    COMMIT`)
}

export async function measureTables(line: Line, db: Db): Promise<void> {
  heading('300 tables, half of them in service')
  furnish(db)
  const page = { page: 1, pageSize: 12, view: 'open' }
  note({
    name: 'delivery:tables:list, a page of the board',
    ms: await time(20, () => line.invoke('delivery:tables:list', page)),
    limit: { ms: 50 },
  })
  note({
    name: 'delivery:tables:list, all of them',
    ms: await time(20, () => line.invoke('delivery:tables:list', {})),
    limit: { ms: 50 },
  })
  note({
    name: 'delivery:table:detail, 60 lines, ten of deleted goods',
    ms: await time(20, () => line.invoke('delivery:table:detail', { id: longTab.id })),
    limit: { ms: 50 },
  })
  // Sends the lines back unchanged, each under its own id, together with the ids and the revision
  // that the sender knows. The answer has the shape of the argument, so it can be passed in again.
  const save = async ({ items, table }: Pick<SavedTab, 'items' | 'table'>) =>
    line.invoke('delivery:table:send-preparation', {
      tableId: longTab.id,
      items: items.map(item => ({ ...item, tableItemId: item.id })),
      knownTableItemIds: items.map(({ id }) => id),
      expectedRevision: table.content_revision,
    })
  let tab: Pick<SavedTab, 'items' | 'table'> = await line.invoke('delivery:table:detail', { id: longTab.id })
  note({
    name: 'delivery:table:send-preparation, the same tab',
    ms: await time(20, async () => {
      // The next send has to name the revision and ids from this answer, not those of the first
      // reading.
      tab = await save(tab)
    }),
    limit: { ms: 50 },
  })
}
