import { figuresOfContent, isPacked, isPacket, packageOf } from '../../../../common/catalog/packed'
import { packagePriceAfter } from '../../../../common/catalog/prices'
import { numberOf, positive, textOf } from '../../../../common/fields'
import { packageFactor } from '../../../../common/pricing/package'
import { roundTo } from '../../../../common/pricing/rounding'
import { normalizeRecipeUnit } from '../../../../common/pricing/units'
import type { ProductDraft } from '../../product/rules'
import type { ProductRow } from '../../product-rows'
import type { ProductContext } from './product'

const measures = ['KG', 'M', 'L', 'ML']

/** Settles what a closed package holds and costs, and what a loose unit does. `unit` is what the row says of it. */
export function packagesOf(
  row: ProductDraft,
  stored: ProductRow | undefined,
  unit: string,
  { news, says }: Pick<ProductContext, 'news' | 'says'>,
): void {
  const bothWays = row.fraction_sale_enabled === 1
  if (bothWays && stored?.fraction_sale_enabled !== 1) {
    // Weighed goods that come in sacks are no goods of the scale: there a sack would hold one kilo.
    if (row.product_type === 'weight' || row.product_type === 'meter') row.product_type = 'product'
    if (measures.includes(unit) && !news('package_unit')) row.package_unit = unit
    const name = says('sale_package_unit') && row.sale_package_unit
    if (isPacked({ unit: row.unit }, normalizeRecipeUnit(row.package_unit), name)) {
      openPackages(row, { news, says })
      if (!says('sale_package_unit')) row.sale_package_unit = packageOf(row)
      return
    }
  } else if (bothWays && speaksOfPackages(row, stored!, unit, says)) {
    openPackages(row, { news, says }, says)
    return
  }
  if (bothWays) {
    // The price of a loose unit is the product's price; whichever of the two the row changes counts.
    const changedPrice = news('price') && !news('sale_unit_price')
    const price = positive((!changedPrice && row.sale_unit_price) || row.price)
    Object.assign(row, { price, sale_unit_price: price })
  }
  if (!says('sale_package_price')) row.sale_package_price = packagePriceAfter(stored ?? {}, row)
}

/**
 * A supplier's list goes on counting in boxes, though its goods are counted in bottles since it came first. Others name a
 * bottle's price beside the same unit: the figure says which of the two it is.
 */
function speaksOfPackages(row: ProductDraft, stored: ProductRow, unit: string, says: ProductContext['says']): boolean {
  const name = textOf(stored.sale_package_unit).toUpperCase()
  if (unit !== name && !(isPacket(unit) && isPacket(name))) return false
  const nearer = (figure: unknown, loose: number, closed: number) => loose > 0 && positive(figure) ** 2 > loose * closed
  if (says('price')) return nearer(row.price, stored.sale_unit_price, stored.sale_package_price)
  return says('cost') && nearer(row.cost, stored.cost, stored.cost * packageFactor(row))
}

/** Three boxes at 60,00 are thirty-six bottles, and none of them costs 60,00. What wasn't said of a box stays as it is. */
function openPackages(
  row: ProductDraft,
  { news, says }: Pick<ProductContext, 'news' | 'says'>,
  isOfBox: ProductContext['says'] = () => true,
): void {
  const factor = packageFactor(row)
  const { cost, sale_unit_price, sale_package_price, ...limits } = figuresOfContent(row, factor)
  const counted = { ...limits, stock: roundTo(numberOf(row.stock) * factor, 6) }
  for (const field of ['stock', 'min_stock', 'max_stock'] as const) if (isOfBox(field)) row[field] = counted[field]
  if (isOfBox('cost') && !news('package_cost')) row.cost = cost
  if (isOfBox('price')) {
    const price = (says('sale_unit_price') && positive(row.sale_unit_price)) || sale_unit_price
    Object.assign(row, { price, sale_unit_price: price })
    if (!says('sale_package_price')) row.sale_package_price = sale_package_price
  }
}
