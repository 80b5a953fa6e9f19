/*
 * Builds the account of one open table from its balance, its open lines and the payments made
 * ahead. The open lines first pass through the catalogue, then the sum already paid is spread over
 * them in their order, which gives each line its status. Reading an account can therefore write: a
 * line whose product has changed is stored anew on the way.
 */
import { textOf } from '../../common/fields'
import { roundCurrency } from '../../common/money'
import { decimals } from '../../common/pricing/rounding'
import { restaurantTableItems } from '../database/schema/service'
import { statement } from '../database/statements'
import { updateRow } from '../database/write-row'
import { now } from '../frame/clock'
import { state } from '../frame/state'
import { openItems } from './open-bill'
import { balanceOf, unlinked } from './rows'
import { resolveSourceItem } from './source-items'
import type { PaidTabLine, TabLine, TableItem, TablePartialSummary } from './types'

/** The account of an open table: what was brought, what of it is paid, what remains. */
export function tablePartialSummaryR8(tableId: unknown): TablePartialSummary {
  const table = balanceOf(tableId)
  const { id, subtotal, partial_paid, remaining } = table
  const items = withShares(tabLines(id), partial_paid)
  const count = (wanted: PaidTabLine['payment_status']) =>
    items.filter(({ payment_status }) => payment_status === wanted).length
  // Here total is what remains to be paid and paid repeats partial_paid; the sum before payments
  // is subtotal.
  return {
    ok: true,
    table,
    items,
    subtotal,
    ...{ paid: partial_paid, partial_paid, remaining, total: remaining },
    paid_item_count: count('paid'),
    partial_item_count: count('partial'),
    rows: partialRows(id),
  }
}

/**
 * The provider is the payment's own, else the method's, else 'manual', and blanks count as
 * missing. The left join keeps a payment whose method no longer exists.
 */
const partialRows = (tableId: number) =>
  statement<TablePartialSummary['rows'][number]>(
    state.db,
    `SELECT partial.*, COALESCE(method.kind, '') AS method_kind,
       COALESCE(NULLIF(TRIM(partial.provider), ''), NULLIF(TRIM(method.provider), ''), 'manual') AS payment_provider
     FROM table_partial_payments partial LEFT JOIN payment_methods method ON method.id = partial.payment_method_id
     WHERE table_id = ? AND ${unlinked} ORDER BY partial.id DESC`,
  ).all(tableId)

/** The open lines of a tab, each with the product that it means today. */
export const tabLines = (tableId: number): TabLine[] => openItems(tableId).map(withProduct)

function withProduct(stored: TableItem): TabLine {
  // These three are named only to keep them out of row, and so out of the answer.
  const { remote_order_id: _order, updated_at: _changed, sent_to_kitchen_at: _sent, ...row } = followCatalog(stored)
  return {
    ...row,
    product_local_id: row.product_id,
    name: row.item_name,
    price: row.unit_price,
    cloud_sync_key: textOf(row.product_cloud_sync_key),
    barcode: textOf(row.product_barcode),
    sku: textOf(row.product_sku),
  }
}

/** A product may have been renamed, or deleted and entered anew, since it was ordered. */
function followCatalog(row: TableItem): TableItem {
  const { product } = resolveSourceItem(row)
  if (!product) return row
  const meant = {
    product_id: product.id,
    item_name: textOf(product.name) || row.item_name,
    product_cloud_sync_key: textOf(product.cloud_sync_key),
    product_barcode: textOf(product.barcode),
    product_sku: textOf(product.sku),
  }
  // An empty column counts as '', so a null beside a missing barcode causes no write. Price and
  // total aren't compared: the line keeps what it cost when ordered.
  const same = Object.entries(meant).every(([column, value]) => (row[column as keyof TableItem] ?? '') === value)
  if (same) return row
  const changes = { ...meant, updated_at: now() }
  updateRow(state.db, restaurantTableItems, row.id, changes)
  return { ...row, ...changes }
}

type Priced = Pick<TableItem, 'total' | 'quantity' | 'unit_price'>

/** What each line comes to, and how much of that is paid: what was paid ahead pays the oldest lines first. */
export function sharesOf(lines: readonly Priced[], paid: number): { total: number; share: number }[] {
  // With 50 paid, lines of 30 and 40 get shares of 30 and 20, and nothing is left for a third.
  let left = paid
  return lines.map(line => {
    // A line whose total is 0 is priced by quantity times unit price; a negative result counts as
    // 0.
    const total = Math.max(0, roundCurrency(line.total || line.quantity * line.unit_price))
    const share = Math.min(total, left)
    left = roundCurrency(left - share)
    return { total, share }
  })
}

function withShares(lines: readonly TabLine[], paid: number): PaidTabLine[] {
  const shares = sharesOf(lines, paid)
  return lines.map((line, at) => {
    const { quantity, unit_price } = line
    const { total, share } = shares[at]!
    // Up to 0.009 may be lacking from a paid line, but a line that costs nothing stays 'open'.
    const whole = total > 0 && share >= total - 0.009
    // A share of 20 at a unit price of 40 pays for 0.5 of the dish. Without a unit price the
    // quantity is paid wholly or not at all.
    const quantityPaid = unit_price > 0 ? Math.min(quantity, decimals(share / unit_price, 3)) : whole ? quantity : 0
    return {
      ...line,
      line_total: total,
      paid_amount: share,
      remaining_amount: roundCurrency(total - share),
      paid_quantity: quantityPaid,
      remaining_quantity: Math.max(0, decimals(quantity - quantityPaid, 3)),
      payment_status: whole ? 'paid' : share > 0.009 ? 'partial' : 'open',
    }
  })
}
