import { type Fields, idOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import type { OperatorView } from '../../common/people/operator'
import { statement } from '../database/statements'
import { formatBusinessDateTime } from '../frame/clock'
import { state } from '../frame/state'
import { agreedPrice, handedOver } from '../sale/sale-line'
import { openItems, paidAhead, unlinkedPartials } from './open-bill'
import type { TableItem, TablePartial } from './types'

/** What a table's final sale settles. */
export type TableBill = { id: number; itemIds: number[]; partials: readonly TablePartial[] }

/** A table is charged by what was brought to it; the page's lines only help to recognise its variants. */
export function tableForSale(tableId: number, asked: readonly Fields[]): TableBill & { lines: Fields[] } {
  const rows = openItems(tableId)
  if (!rows.length) throw new Error('Esta mesa nao possui itens abertos. Atualize a comanda antes de cobrar.')
  const hints = new Map(asked.map(item => [idOf(item?.tableItemId ?? item?.table_item_id), item]))
  return {
    id: tableId,
    itemIds: rows.map(row => row.id),
    partials: unlinkedPartials(tableId),
    lines: rows.map(row => tableLine(row, hints.get(row.id))),
  }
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

/**
 * The same bill once its money has come in, and what guests paid meanwhile beyond what is left to pay. What was ordered or
 * paid ahead since then belongs to the next bill, if there is one. Null when none of the dishes is open any more.
 */
export function tableAsAgreed({ id, itemIds, partialIds }: { id: number; itemIds: number[]; partialIds: number[] }) {
  const open = openItems(id)
  const since = open.filter(item => !itemIds.includes(item.id))
  if (since.length === open.length) return null
  const ahead = unlinkedPartials(id)
  const meanwhile = ahead.filter(partial => !partialIds.includes(partial.id))
  const left = since.reduce((sum, { total }) => sum + total, 0)
  return {
    bill: { id, itemIds, partials: since.length ? ahead.filter(partial => !meanwhile.includes(partial)) : ahead },
    paidTooMuch: Math.max(0, roundCurrency(paidAhead(meanwhile) - left)),
  } satisfies { bill: TableBill; paidTooMuch: number }
}

/** A phone's clock and this computer's differ by a little. */
const sameTimeMs = 5 * 60_000

/**
 * The bill of a table that was charged on a phone. This computer may hear of it hours later, when others sit there: what
 * was entered here since then is theirs. Orders from phones come in the order in which they were sent.
 */
export function tableAsCharged(id: number, chargedAt: string): { bill: TableBill; due: number } {
  const until = new Date(Date.parse(chargedAt) + sameTimeMs).toISOString()
  const items = openItems(id).filter(item => item.remote_order_id || item.created_at <= until)
  const partials = unlinkedPartials(id).filter(partial => partial.created_at <= until)
  const due = roundCurrency(items.reduce((sum, item) => sum + item.total, 0))
  return { bill: { id, itemIds: items.map(item => item.id), partials }, due }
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
    ).run(roundCurrency(left.reduce((sum, item) => sum + item.total, 0)), stamp, id)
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
