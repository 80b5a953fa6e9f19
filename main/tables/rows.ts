import { idOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import type { OpenTableRow, RestaurantTable } from './types'

/** An active table with what stands on it and what its guests paid ahead, as the database sums it up. */
export type TableSums = RestaurantTable & { items_total: number; item_count: number; partial_paid: number }

/** What guests paid ahead and no final sale has taken over yet. */
export const unlinked = "status IN ('active', 'completed') AND COALESCE(final_sale_id, 0) = 0"

const openItem = "FROM restaurant_table_items WHERE table_id = t.id AND status = 'open'"

/** The active tables in the order of the board. The condition may name any column of `TableSums`. */
export const tableSums = (where = 'TRUE', ...values: unknown[]): TableSums[] =>
  statement<TableSums>(
    state.db,
    `SELECT * FROM (
       SELECT t.*, (SELECT COALESCE(SUM(total), 0) ${openItem}) AS items_total, (SELECT COUNT(*) ${openItem}) AS item_count,
         (SELECT COALESCE(SUM(amount), 0) FROM table_partial_payments WHERE table_id = t.id AND ${unlinked}) AS partial_paid
       FROM restaurant_tables t WHERE t.active = 1)
     WHERE ${where} ORDER BY sort_order, name, id`,
  ).all(...values)

/** The same with their balance, as every list shows them. */
export const openTableRows = (where?: string, ...values: unknown[]): OpenTableRow[] =>
  tableSums(where, ...values).map(withBalance)

/** What was paid ahead never makes a bill smaller than nothing. */
export function withBalance(table: TableSums): OpenTableRow {
  const subtotal = Math.max(0, roundCurrency(table.items_total))
  const partial_paid = Math.min(subtotal, Math.max(0, roundCurrency(table.partial_paid)))
  const remaining = roundCurrency(subtotal - partial_paid)
  return { ...table, subtotal, original_total: subtotal, partial_paid, remaining, total: remaining }
}

/** The balance of one active table. */
export function balanceOf(tableId: unknown): OpenTableRow {
  const id = idOf(tableId)
  if (!id) throw new Error('Mesa inválida.')
  const [table] = openTableRows('id = ?', id)
  if (!table) throw new Error('Mesa não encontrada.')
  return table
}

/** What the program notes about a table's guests, unless a person has written something about them. */
export const noteBeside = ({ notes, written_notes }: RestaurantTable, note: string): string =>
  notes && notes === written_notes ? notes : note

/** Guests sit there, or something stands on it. */
export const inService = ({ status, item_count }: Pick<TableSums, 'status' | 'item_count'>): boolean =>
  status !== 'available' || item_count > 0
