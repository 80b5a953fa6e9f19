import type { OperatorView } from '../../common/people/operator'
import type { restaurantTableItems, tablePartialPayments } from '../database/schema/service'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { formatBusinessDateTime } from '../frame/clock'
import { state } from '../frame/state'

export type TableItem = RowOf<typeof restaurantTableItems>
export type TablePartial = RowOf<typeof tablePartialPayments>

/** What a table still owes for, in the order in which it was brought. */
export const openTableItems = (tableId: number): TableItem[] =>
  statement<TableItem>(
    state.db,
    "SELECT * FROM restaurant_table_items WHERE table_id = ? AND status = 'open' ORDER BY created_at, id",
  ).all(tableId)

/** What guests paid ahead and no final sale has taken over yet. */
export const unlinkedPartials = (tableId: number): TablePartial[] =>
  statement<TablePartial>(
    state.db,
    `SELECT * FROM table_partial_payments
     WHERE table_id = ? AND status IN ('active', 'completed') AND COALESCE(final_sale_id, 0) = 0 ORDER BY id`,
  ).all(tableId)

/** Closes a table's account with its final sale and frees the table. Runs inside the sale's transaction. */
export function settleTable(
  tableId: number,
  saleId: number,
  partials: readonly TablePartial[],
  operator: OperatorView,
  stamp: string,
): void {
  const { db } = state
  for (const partial of partials) {
    const taken = statement(
      db,
      `UPDATE table_partial_payments SET final_sale_id = ?, status = 'completed', updated_at = ?
       WHERE id = ? AND COALESCE(final_sale_id, 0) = 0`,
    ).run(saleId, stamp, partial.id)
    if (!taken.changes) throw new Error('Um pagamento parcial desta mesa mudou. Atualize a comanda e confira o valor.')
  }
  statement(
    db,
    "UPDATE restaurant_table_items SET status = 'completed', updated_at = ? WHERE table_id = ? AND status = 'open'",
  ).run(stamp, tableId)
  const who = operator.name || operator.username || 'Operador'
  statement(
    db,
    `UPDATE restaurant_tables SET status = 'available', customer_name = '', total = 0, opened_at = '',
       service_charge_amount = 0, remote_order_id = '', notes = ?, updated_at = ?,
       content_revision = content_revision + 1 WHERE id = ?`,
  ).run(`Comanda cobrada por ${who} em ${formatBusinessDateTime(stamp)}`, stamp, tableId)
}
