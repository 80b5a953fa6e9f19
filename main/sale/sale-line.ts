import type { Fields } from '../../common/fields'
import type { FractionSaleInfo } from '../../common/pricing/fractions'
import type { KitComponent } from '../catalog/kits'
import type { ProductRow, VariantRow } from '../catalog/product-rows'

/** What a line keeps of the page's record, which carries the whole product as the screen knew it. */
export const keptFields = [
  'line_key',
  'notes',
  'sku',
  'barcode',
  'fraction_mode',
  'fraction_preset_id',
  'product_surcharge_applied',
  'product_surcharge_percent',
  'surcharge_base_unit_price',
  'pricing_snapshot533',
  'quote_item_id',
  'technical_order_item_id',
  'table_item_id',
  'table_added_at',
  'kitchen_quantity',
  'returnable_source_line_key',
  'returnable_source_product_id',
  'returnable_source_product_name',
] as const
export type KeptFields = { readonly [Field in (typeof keptFields)[number]]?: unknown }

/** One line of a sale after the engine priced it. Everything named here comes from the database. */
export type SaleLine = KeptFields & {
  readonly id: number | null
  readonly productId: number | null
  readonly product_id: number | null
  readonly name: string
  /** The name with its variant, as it is stored and printed. */
  readonly description: string
  readonly quantity: number
  readonly unit: string
  readonly product_type: 'service' | 'weight' | 'meter' | 'product'
  readonly fiscal_item_type: 'service' | 'goods'
  readonly regular_price: number
  /** Before the sale's surcharge. */
  readonly base_unit_price: number
  readonly base_line_gross: number
  /** With the line's share of the sale's surcharge. */
  readonly price: number
  readonly unit_price: number
  readonly total: number
  readonly cost: number
  readonly stock_quantity: number
  readonly returnable_enabled: 0 | 1
  readonly returnable_charge: 0 | 1
  readonly return_product_id: number | null
  readonly return_product_catalog_key: string
  readonly return_quantity: number
  readonly return_due_days: number
  readonly variant_id: number | null
  readonly variant_name: string
  readonly variant_sku: string
  readonly variant_barcode: string
  readonly variant_cloud_sync_key: string
  readonly product: ProductRow | null
  readonly variant: VariantRow | null
  readonly fraction: FractionSaleInfo | null
  readonly autopartsKitComponents: KitComponent[]
  readonly creditPriced: boolean
  /** How much of it the customer has already. A field, so that it outlives the seal of an agreed sale. */
  readonly handedOver: number
}

/**
 * On a line that a document handed over: what one costs there, whatever the catalog asks today. Nothing that comes from
 * the page can carry it.
 */
export const agreedPrice = Symbol('agreedPrice')

export const agreedPriceOf = (line: Fields): number | undefined =>
  (line as { [agreedPrice]?: number })[agreedPrice] ?? undefined

/**
 * On a line whose goods the customer has already: served, cooked, mounted in the repaired device, packed. An amount says that
 * more was ordered since. Nothing that comes from the page can carry it.
 */
export const handedOver = Symbol('handedOver')

/** Its goods left before the sale did: no stock and no reservation can keep the customer from paying for them. */
export const isHandedOver = (line: SaleLine): boolean => line.handedOver >= line.quantity

/** Whether a line that is to be priced was promised or handed over: it is sold whatever became of its product since. */
export const isSettled = (line: Fields): boolean => agreedPriceOf(line) !== undefined || hasLeft(line)

/** The same as `isHandedOver`, of a line that has no price yet. */
const hasLeft = (line: Fields): boolean => leftOf(line) === true

const leftOf = (line: Fields) => (line as { [handedOver]?: boolean | number })[handedOver]

/** How much of a line has left, of as many as it charges. */
export const amountLeft = (line: Fields, quantity: number): number =>
  hasLeft(line) ? quantity : Math.min(quantity, Number(leftOf(line) ?? 0))

/** The lines to price, and whether a part of them is paid later. */
export type LineSource = { onCredit: boolean; hints: readonly Fields[] }

/** What a document gives to its sale. */
export type DocumentForSale = {
  /** To be priced like any line, but for those that carry an `agreedPrice`. */
  lines: readonly Fields[]
  /** Agreed in the document, in reais. */
  discount: number
}
