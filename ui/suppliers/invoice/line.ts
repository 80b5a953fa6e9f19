import { type Fields, isSet, numberOf, textOf } from '../../../common/fields'
import type { InvoiceStockEdit, NegativeMode } from '../../../common/purchasing/stock'
import type { StoredInvoiceItem } from '../../../main/invoices/archive/types'
import { isChanged } from '../../shell/kit/record/record'
import { roundDecimals } from '../../shell/words/formats'
import type { GoodsOption } from '../goods/options'

/** Where a line's goods are kept. */
type LinkedGoods = Pick<GoodsOption, 'productId' | 'variantId' | 'name' | 'stock'>

/** A line as its fields show it. */
type LineRecord = {
  description: string
  quantity: number
  unitCost: number
  updateStock: number
  goods: LinkedGoods | null
}
export type TypedLine = Partial<LineRecord>
/** By the line's id. */
export type TypedLines = Readonly<Record<number, TypedLine>>

/** The line as it is stored. */
export function storedLine(item: StoredInvoiceItem): LineRecord {
  const { description, quantity, unit_cost, update_stock, product_id, variant_id } = item
  const name = [item.product_name, variant_id && item.variant_name].filter(Boolean).join(' • ')
  const stock = numberOf(variant_id ? item.variant_stock : item.product_stock)
  return {
    description,
    quantity,
    unitCost: unit_cost,
    updateStock: isSet(update_stock) ? 1 : 0,
    goods: product_id ? { productId: product_id, variantId: variant_id ?? 0, name, stock } : null,
  }
}

const isSameLink = (one: LinkedGoods | null, other: LinkedGoods | null): boolean =>
  (one?.productId ?? 0) === (other?.productId ?? 0) && (one?.variantId ?? 0) === (other?.variantId ?? 0)

/** What was typed and is not what is stored: a reload may have brought the same. */
export function changesOf(stored: LineRecord, typed: TypedLine = {}): TypedLine {
  const changed = Object.entries(typed).filter(([field, value]) =>
    field === 'goods'
      ? !isSameLink(value as LinkedGoods | null, stored.goods)
      : isChanged(value, (stored as Fields)[field]),
  )
  return Object.fromEntries(changed)
}

/** What was typed into the lines after `sent` had gone: that is confirmed now, and this is not. */
export function typedSince(lines: TypedLines, sent: TypedLines): TypedLines {
  const later = (id: string, line: TypedLine) =>
    Object.entries(line).filter(([field, value]) => value !== (sent[Number(id)] as Fields | undefined)?.[field])
  return Object.fromEntries(Object.entries(lines).map(([id, line]) => [id, Object.fromEntries(later(id, line))]))
}

/** The correction as it is sent: what was changed, and whether the goods are to be in the stock. */
export function editOf(item: StoredInvoiceItem, typed: TypedLine | undefined): InvoiceStockEdit {
  const stored = storedLine(item)
  const { goods, updateStock = stored.updateStock, ...changed } = changesOf(stored, typed)
  return {
    itemId: item.id,
    ...changed,
    ...(goods !== undefined && { productId: goods?.productId ?? null, variantId: goods?.variantId || null }),
    updateStock: updateStock === 1,
  }
}

/** What confirming a line would do to its goods, as far as the page can tell. */
export function stockOf(item: StoredInvoiceItem, line: LineRecord, mode: NegativeMode) {
  const applied = numberOf(item.stock_applied_quantity) || (isSet(item.update_stock) ? item.quantity : 0)
  const stored = storedLine(item)
  const same = isSameLink(line.goods, stored.goods)
  const exists = textOf(item.product_name) !== '' && !textOf(item.product_deleted_at) && isSet(item.product_active)
  const quantity = line.updateStock ? line.quantity : 0
  const balance = (same ? stored.goods : line.goods)?.stock ?? 0
  const delta = same && textOf(item.product_name) ? quantity - applied : quantity
  const corrects = mode === 'correct_negative' && balance < 0 && quantity > 0 && !item.negative_corrected
  return {
    applied,
    same,
    /** The product has left the catalog, or there never was one. */
    needsRecovery: !line.goods || (same && !exists),
    quantity,
    balance,
    after: corrects ? quantity : roundDecimals(balance + delta),
  }
}
