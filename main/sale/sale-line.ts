import type { Fields } from '../../common/fields'
import type { FractionSaleInfo } from '../../common/pricing/fractions'
import type { KitComponent } from '../../modules/autoparts/main/kits'
import type { ProductRow, VariantRow } from '../catalog/product-rows'

/**
 * One line of a sale after the engine priced it. It keeps a few of the fields that it came with (notes, keys, the
 * quote's line); everything named here comes from the database.
 */
export type SaleLine = {
  readonly [field: string]: unknown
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
  readonly product: ProductRow | null
  readonly variant: VariantRow | null
  readonly fraction: FractionSaleInfo | null
  readonly autopartsKitComponents: KitComponent[]
  readonly creditPriced: boolean
}

/** Where a sale's lines come from: agreed prices were settled before and are not compared with today's catalog. */
export type LineSource = {
  agreed: boolean
  onCredit: boolean
  hints: readonly Fields[]
}
