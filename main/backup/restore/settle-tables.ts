import { settleTable } from '../../tables/checkout'
import { openItems, unlinkedPartials } from '../../tables/open-bill'
import type { BringBack } from './bring-back'
import { type Copy, source } from './copy'

/** A table that sales name which came back. `isLater`: nothing has happened there since the copy. */
type Charged = { id: number; isLater: 0 | 1; operator: string; chargedAt: string }

const tables = 'restaurant_tables'
const items = 'restaurant_table_items'
const partials = 'table_partial_payments'

/** A table that was open yesterday is as its sale left it, or its guests would be asked for the money again. */
export function settleTables(copy: Copy, bringing: BringBack): void {
  if (![tables, items, partials].every(name => copy.tables.has(name))) return
  const charged = copy
    .run<Charged>(
      `SELECT s.id, s.updated_at > h.updated_at AS isLater, sale.operator_name AS operator, max(sale.created_at) AS chargedAt
       FROM main.sales sale JOIN ${source}.${tables} s ON s.id = sale.table_id
       JOIN main.${tables} h ON h.id = s.id AND h.created_at = s.created_at
       WHERE sale.id IN (SELECT value FROM json_each(?)) GROUP BY s.id`,
    )
    .all(JSON.stringify(bringing.numbersOf('sales')))
  for (const table of charged) {
    if (table.isLater) putWhole(copy, bringing, table.id)
    else closeItems(copy, table)
    settlePartials(copy, table.id)
  }
}

/** The tab as the copy has it, with the guests who came after that sale. */
function putWhole(copy: Copy, bringing: BringBack, id: number): void {
  const theirs = copy.among(items, 'table_id', id)
  for (const item of openItems(id))
    if (!theirs.includes(item.id)) copy.run(`DELETE FROM main.${items} WHERE id = ?`).run(item.id)
  for (const item of theirs) {
    const status = copy.ours(items, item)?.status
    if (!status) bringing.bring(items, item)
    else if (status === 'open') copy.update(items, item, bringing.linked(items, item, copy.theirs(items, item)!))
  }
  bringing.renew(tables, id)
}

/** Others sit there now: what they ordered stays open. */
function closeItems(copy: Copy, { id, operator, chargedAt }: Charged): void {
  const paid = openItems(id).filter(item => (copy.theirs(items, item.id)?.status ?? 'open') !== 'open')
  const bill = { id, itemIds: paid.map(item => item.id), partials: [] }
  if (paid.length) settleTable(bill, 0, { name: operator, username: '' }, chargedAt)
}

/** What was paid ahead belongs to the sale that took it over. Where those guests have left, it makes nobody else's bill less. */
function settlePartials(copy: Copy, tableId: number): void {
  const isSameBill = openItems(tableId).some(item => copy.theirs(items, item.id))
  for (const { id, partial_sale_id } of unlinkedPartials(tableId)) {
    const theirs = copy.theirs(partials, id)
    if (!theirs) continue
    const { status = '', final_sale_id = null } = theirs
    if (status === 'cancelled' || final_sale_id) copy.update(partials, id, { status, final_sale_id })
    else if (!isSameBill) copy.update(partials, id, { status: 'completed', final_sale_id: partial_sale_id })
  }
}
