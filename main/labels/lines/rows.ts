/*
 * Works out what a label says about a product or one of its sizes, above all the price. Prices
 * come from the same reckoning as a sale, once for a single piece and once for the quantity that
 * earns a better price, and the surcharge is put on last. Both are taken for the same business
 * day, so they cannot fall on two sides of midnight.
 */
import { type Fields, isSet, numberOf, positive, textOf } from '../../../common/fields'
import { parseProductAttributes, productAsSold } from '../../../common/pricing/fractions'
import { cents } from '../../../common/pricing/rounding'
import { surchargeConfig, surchargePrice } from '../../../common/pricing/surcharge'
import type { LabelRow } from '../../../common/printing/labels'
import type { DecoratedProductRow } from '../../catalog/decorate'
import { businessDate } from '../../frame/clock'
import { priceAsSold } from '../../sale/pricing/catalog-pricing'
import { variantDescription } from './description'

/** What gets a label of its own: each size that is sold, or the product itself where it has none. */
export function labelRows(product: DecoratedProductRow): LabelRow[] {
  // A product whose sizes are all inactive gives no line at all, not one of its own.
  if (!product.variants.length) return [labelRow(product, null)]
  return product.variants.filter(({ active }) => isSet(active)).map(variant => labelRow(product, variant))
}

function labelRow(product: DecoratedProductRow, variant: DecoratedProductRow['variants'][number] | null): LabelRow {
  // Codes and stock are taken from here alone: a size without a code does not borrow the
  // product's.
  const own: Fields = variant ?? product
  const sold: Fields = productAsSold(product, {}, variant)
  const today = businessDate()
  const one = priceAsSold(product, sold, variant, 1, today)
  // A size's own minimum counts only where it overrides the quantity price; otherwise the
  // product's does.
  const rule: Fields = variant && isSet(variant.quantity_price_override) ? variant : product
  // Empty or 0 becomes 6, fractions are cut off, and nothing goes below 1: 2.9 gives 2 and 0.5
  // gives 1.
  const minimum = Math.max(1, Math.trunc(numberOf(rule.quantity_price_min) || 6))
  const many = priceAsSold(product, sold, variant, minimum, today)
  // The till adds the surcharge by itself.
  const { enabled, percent } = surchargeConfig(product)
  // Applied to finished prices, which are compared with each other without it. At 10%, 9.99 is
  // charged as 10.99.
  const charged = (price: number) => cents(enabled ? surchargePrice(price, percent) : price)
  const price = charged(one.expected)
  return {
    id: variant ? `v:${product.id}:${variant.id}` : String(product.id),
    product_id: product.id,
    variant_id: variant?.id ?? null,
    name: textOf(product.name),
    category: textOf(product.category),
    variant_name: textOf(variant?.name),
    variant_description: variant ? variantDescription(variant) : '',
    sku: textOf(own.sku),
    barcode: textOf(own.barcode),
    stock: numberOf(own.stock),
    unit: textOf(variant && parseProductAttributes(variant).sale_unit) || textOf(product.unit) || 'UN',
    price,
    effective_price: price,
    regular_price: charged(one.regular),
    promotion_active: one.expected < one.regular,
    promotion_saving: charged(positive(one.regular - one.expected)),
    quantity_offer: many.expected < one.expected ? { minimum, price: charged(many.expected) } : null,
  }
}
