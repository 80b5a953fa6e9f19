import { figuresOfContent, isPacked, packageOf } from '../../../../common/catalog/packed'
import { packagePriceAfter } from '../../../../common/catalog/prices'
import { numberOf, positive } from '../../../../common/fields'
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
    if (isPacked({ unit: row.unit }, normalizeRecipeUnit(row.package_unit))) {
      openPackages(row, { news, says })
      return
    }
  }
  if (bothWays) {
    // The price of a loose unit is the product's price; whichever of the two the row changes counts.
    const changedPrice = news('price') && !news('sale_unit_price')
    const price = positive((!changedPrice && row.sale_unit_price) || row.price)
    Object.assign(row, { price, sale_unit_price: price })
  }
  if (!says('sale_package_price')) row.sale_package_price = packagePriceAfter(stored ?? {}, row)
}

/** Three boxes at 60,00 are thirty-six bottles, and none of them costs 60,00. */
function openPackages(row: ProductDraft, { news, says }: Pick<ProductContext, 'news' | 'says'>): void {
  const factor = packageFactor(row)
  const { cost, sale_unit_price, sale_package_price, ...limits } = figuresOfContent(row, factor)
  const price = (says('sale_unit_price') && positive(row.sale_unit_price)) || sale_unit_price
  Object.assign(row, limits, { price, sale_unit_price: price, stock: roundTo(numberOf(row.stock) * factor, 6) })
  if (!news('package_cost')) row.cost = cost
  if (!says('sale_package_price')) row.sale_package_price = sale_package_price
  if (!says('sale_package_unit')) row.sale_package_unit = packageOf(row)
}
