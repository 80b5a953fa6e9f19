import { type Fields, idOf } from '../../common/fields'
import type { OperatorView } from '../../common/people/operator'
import { statement } from '../database/statements'
import { formatBusinessDateTime } from '../frame/clock'
import { state } from '../frame/state'
import { agreedPrice, handedOver } from '../sale/sale-line'
import { openItems, paidAhead, sumOf, unlinkedPartials } from './open-bill'
import type { TableItem, TablePartial } from './types'

/** What a table's final sale settles. */
export type TableBill = { id: number; itemIds: number[]; partials: readonly TablePartial[] }

/** What a bill's dishes come to, and what its guests paid of it ahead. */
export type BillSums = { dishes: number; ahead: number }

/** A table is charged by what was brought to it; the page's lines only help to recognise its variants. */
export function tableForSale(tableId: number, asked: readonly Fields[]) {
  const rows = openItems(tableId)
  if (!rows.length) throw new Error('Esta mesa nao possui itens abertos. Atualize a comanda antes de cobrar.')
  const partials = unlinkedPartials(tableId)
  const hints = new Map(asked.map(item => [idOf(item?.tableItemId ?? item?.table_item_id), item]))
  return {
    id: tableId,
    itemIds: rows.map(row => row.id),
    partials,
    sums: { dishes: sumOf(rows), ahead: paidAhead(partials) },
    lines: rows.map(row => tableLine(row, hints.get(row.id))),
  } satisfies TableBill & { sums: BillSums; lines: Fields[] }
}

function tableLine(row: TableItem, hint: Fields = {}): Fields {
  const named = row.variant_id || row.variant_cloud_sync_key || row.variant_name ? row : hint
  const { variant_id, variant_cloud_sync_key, variant_name, variant_sku, variant_barcode } = named as Fields
  const chosen = named === row ? null : hint.selected_variant
  return {
    id: row.product_id,
    name: row.item_name,
    cloud_sync_key: row.product_cloud_sync_key,
    barcode: row.product_barcode,
    sku: row.product_sku,
    quantity: row.quantity,
    unit: row.unit,
    price: row.unit_price,
    [agreedPrice]: row.unit_price,
    [handedOver]: true,
    notes: row.notes,
    fraction_mode: row.fraction_mode,
    fraction_preset_id: row.fraction_preset_id || hint.fraction_preset_id,
    ...{ variant_id, variant_cloud_sync_key, variant_name, variant_sku, variant_barcode, selected_variant: chosen },
    table_item_id: row.id,
    table_added_at: row.created_at,
    returnable_charge: row.returnable_charge,
    returnable_source_product_id: row.returnable_source_product_id,
  }
}

/** A bill as it was when its money was asked for. Agreements of older versions lack the sums. */
export type AskedBill = { id: number; itemIds: number[]; partialIds: number[]; sums?: BillSums }

/**
 * The same bill once its money has come in, and what was paid too much by then, because dishes were taken off or guests had
 * paid more ahead; less than nothing is missing. What was ordered or paid ahead since then belongs to the next bill, if there
 * is one. Null when none of the dishes is open any more.
 */
export function tableAsAgreed({ id, itemIds, partialIds, sums }: AskedBill) {
  const open = openItems(id)
  const dishes = open.filter(item => itemIds.includes(item.id))
  if (!dishes.length) return null
  const since = open.filter(item => !dishes.includes(item))
  const ahead = unlinkedPartials(id)
  const known = ahead.filter(partial => partialIds.includes(partial.id))
  const meanwhile = ahead.filter(partial => !known.includes(partial))
  const now = { dishes: sumOf(dishes), ahead: paidAhead(known) }
  const before = sums ?? now
  const byOthers = Math.max(0, paidAhead(meanwhile) - sumOf(since))
  return {
    bill: { id, itemIds, partials: since.length ? known : ahead },
    tooMuch: { dishes: before.dishes - now.dishes, ahead: now.ahead - before.ahead + byOthers },
  } satisfies { bill: TableBill; tooMuch: BillSums }
}

/** Closes a table's account with its final sale and frees the table. Runs inside the sale's transaction. */
export function settleTable(
  { id, itemIds, partials }: TableBill,
  saleId: number,
  operator: Pick<OperatorView, 'name' | 'username'>,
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
    `UPDATE restaurant_table_items SET status = 'completed', updated_at = ?
     WHERE table_id = ? AND status = 'open' AND id IN (SELECT value FROM json_each(?))`,
  ).run(stamp, id, JSON.stringify(itemIds))
  const left = openItems(id)
  if (left.length) {
    statement(
      db,
      'UPDATE restaurant_tables SET total = ?, updated_at = ?, content_revision = content_revision + 1 WHERE id = ?',
    ).run(sumOf(left), stamp, id)
    return
  }
  const who = operator.name || operator.username || 'Operador'
  statement(
    db,
    `UPDATE restaurant_tables SET status = 'available', customer_name = '', total = 0, opened_at = '',
       service_charge_amount = 0, remote_order_id = '', notes = ?, updated_at = ?,
       content_revision = content_revision + 1 WHERE id = ?`,
  ).run(`Comanda cobrada por ${who} em ${formatBusinessDateTime(stamp)}`, stamp, id)
}
