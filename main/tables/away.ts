/*
 * Tells the stock which goods are out on tables: open finds the tables with open items, and lines
 * gives the goods on one of them.
 */
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { DocumentsAway } from '../stock/away/documents'
import { tableForSale } from './checkout'
import { openItems } from './open-bill'

/** What guests have on their table. */
export const tablesAway: DocumentsAway = {
  kind: 'mesa',
  where: 'em mesas',
  open: () =>
    statement<number>(
      state.db,
      `SELECT id FROM restaurant_tables AS t
       WHERE EXISTS (SELECT 1 FROM restaurant_table_items WHERE table_id = t.id AND status = 'open')`,
    )
      .pluck()
      .all(),
  // A table without open items yields no lines, and tableForSale isn't asked about it.
  lines: id =>
    openItems(id).length ? tableForSale(id, []).lines.map(line => ({ ...line, left_at: line.table_added_at })) : [],
}
