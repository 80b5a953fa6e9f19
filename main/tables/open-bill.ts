import { roundCurrency } from '../../common/money'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { unlinked } from './rows'
import type { RestaurantTable, TableItem, TablePartial } from './types'

/** What a table still owes for, in the order in which it was brought. */
export const openItems = (tableId: number): TableItem[] =>
  statement<TableItem>(
    state.db,
    "SELECT * FROM restaurant_table_items WHERE table_id = ? AND status = 'open' ORDER BY created_at, id",
  ).all(tableId)

/** What its guests paid ahead and no final sale has taken over yet. */
export const unlinkedPartials = (tableId: number): TablePartial[] =>
  statement<TablePartial>(
    state.db,
    `SELECT * FROM table_partial_payments WHERE table_id = ? AND ${unlinked} ORDER BY id`,
  ).all(tableId)

export const sumOf = (items: readonly Pick<TableItem, 'total'>[]): number =>
  roundCurrency(items.reduce((sum, { total }) => sum + total, 0))

export const paidAhead = (partials: readonly Pick<TablePartial, 'amount'>[]): number =>
  roundCurrency(partials.reduce((sum, { amount }) => sum + amount, 0))

/** What a table's guests had, and what they paid of it ahead. */
export const openBalance = (tableId: number): { consumed: number; paid: number } => ({
  consumed: Math.max(0, sumOf(openItems(tableId))),
  paid: Math.max(0, paidAhead(unlinkedPartials(tableId))),
})

/** The service that a waiter's order has put on the bill, for all that stands there now. */
export const serviceFor = (
  { service_charge_amount, service_charge_percent }: RestaurantTable,
  consumed: number,
): number => (service_charge_amount > 0 ? roundCurrency((consumed * service_charge_percent) / 100) : 0)
