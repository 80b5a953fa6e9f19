import { type Fields, textOf } from '../../../common/fields'
import { statement } from '../../database/statements'
import { formatBusinessDateTime } from '../../frame/clock'
import { state } from '../../frame/state'
import { settleTable, type TableBill, tableAsCharged } from '../checkout'
import type { RestaurantTable } from '../types'

/** A table that was charged on a phone, with its bill of that moment. */
export type ChargedTable = { code: string; bill: TableBill; due: number; servicePercent: number }

export function chargedTable({ tableCode, tableName }: Fields, soldAt: string): ChargedTable {
  const code = textOf(tableCode)
  const table = statement<Pick<RestaurantTable, 'id' | 'service_charge_enabled' | 'service_charge_percent'>>(
    state.db,
    `SELECT id, service_charge_enabled, service_charge_percent FROM restaurant_tables
     WHERE active = 1 AND code = ? AND code <> ''`,
  ).get(code)
  if (!table)
    throw new Error(
      `A mesa ${code || textOf(tableName) || 'informada'} não existe mais neste Host. A venda continua preservada na Cloud para sincronização.`,
    )
  releasePartials(table.id, soldAt)
  const servicePercent = table.service_charge_enabled === 1 ? table.service_charge_percent : 0
  return { code, ...tableAsCharged(table.id, soldAt), servicePercent }
}

/** The table may have been freed before its sale arrived: what was paid ahead waits in its own sales until then. */
const releasePartials = (tableId: number, soldAt: string) =>
  statement(
    state.db,
    `UPDATE table_partial_payments SET final_sale_id = NULL
     WHERE table_id = ? AND status = 'completed' AND final_sale_id = partial_sale_id AND updated_at >= ?`,
  ).run(tableId, soldAt)

export type ChargedBefore = { saleId: number; total: number; says: string }

/**
 * The sale by which a till had charged the same dishes before the phone's sale arrived; null where none had. Guests of before
 * may have been the last ones that this computer heard of: they paid another sum, or hours ago.
 */
export function chargedBefore({ bill }: ChargedTable, soldAt: string, total: number): ChargedBefore | null {
  if (bill.itemIds.length) return null
  const sale = statement<{ id: number; total: number; number: string; name: string }>(
    state.db,
    `SELECT sales.id, sales.total, sales.number, restaurant_tables.name FROM restaurant_table_items dish
       JOIN sales ON sales.table_id = dish.table_id AND sales.created_at = dish.updated_at
       JOIN restaurant_tables ON restaurant_tables.id = dish.table_id
     WHERE dish.id = (SELECT id FROM restaurant_table_items WHERE table_id = @id AND status = 'completed'
         AND created_at <= @soldAt ORDER BY created_at DESC, id DESC LIMIT 1)
       AND ABS(julianday(sales.created_at) - julianday(@soldAt)) < 1.0 / 24
       AND sales.sale_type <> 'table_partial' AND sales.status NOT IN ('cancelled', 'refunded')
       AND @total IN (ROUND(sales.total, 2), ROUND(sales.total - sales.table_partial_paid_total, 2))`,
  ).get({ id: bill.id, soldAt, total })
  if (!sale) return null
  const says = `A conta de ${sale.name} já estava paga pela venda ${sale.number}.`
  return { saleId: sale.id, total: sale.total, says }
}

/** Frees the table, unless others have ordered there since. Answers whether it is free. */
export function closeTable(
  { bill }: ChargedTable,
  sale: { id: number; soldAt: string },
  operator: { name: string; username: string },
  stamp: string,
): boolean {
  settleTable(bill, sale.id, operator, stamp)
  const { changes } = statement(
    state.db,
    `UPDATE restaurant_tables SET notes = ?, opened_by_operator_id = '', opened_by_operator_name = '',
       opened_by_device_id = '', opened_by_device_name = '', opened_source = 'windows'
     WHERE id = ? AND status = 'available'`,
  ).run(
    `Comanda cobrada no Android por ${operator.name || 'Operador'} em ${formatBusinessDateTime(sale.soldAt)}`,
    bill.id,
  )
  return changes > 0
}
