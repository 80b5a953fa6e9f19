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

type Says = ProductContext['says']

/** Settles what a closed package holds and costs, and what a loose unit does. `unit` is what the row says of it. */
export function packagesOf(
  row: ProductDraft,
  stored: ProductRow | undefined,
  unit: string,
  { news, says }: Pick<ProductContext, 'news' | 'says'>,
): void {
  const bothWays = row.fraction_sale_enabled === 1
  const begins = bothWays && stored?.fraction_sale_enabled !== 1
  if (begins) {
    // Weighed goods that come in sacks are no goods of the scale: there a sack would hold one kilo.
    if (row.product_type === 'weight' || row.product_type === 'meter') row.product_type = 'product'
    if (measures.includes(unit) && !news('package_unit')) row.package_unit = unit
  }
  const isOfBox = begins
    ? beginsWith(row, stored, says)
    : bothWays && speaksOfPackages(row, stored!, unit, says) && says
  if (isOfBox) {
    openPackages(row, { news, says }, isOfBox)
    if (begins && !says('sale_package_unit')) row.sale_package_unit = packageOf(row)
    if (isOfBox('price')) return
  }
  if (bothWays) {
    // The price of a loose unit is the product's price; whichever of the two the row changes counts. A list may name that
    // of the box beside it, each time anew.
    const isBoxPrice = says('sale_unit_price') && isOfPackage(row.price, row.sale_unit_price, row)
    const changedPrice = news('price') && !news('sale_unit_price') && !isBoxPrice
    const price = positive((!changedPrice && row.sale_unit_price) || row.price)
    Object.assign(row, { price, sale_unit_price: price })
  }
  if (!says('sale_package_price')) row.sale_package_price = packagePriceAfter(stored ?? {}, row)
}

/** Which figures are those of packages where goods are sold both ways from now on; false for none. */
function beginsWith(row: ProductDraft, stored: ProductRow | undefined, says: Says): Says | false {
  const name = says('sale_package_unit') && row.sale_package_unit
  const isCounted = ({ unit }: ProductDraft) => isPacked({ unit }, normalizeRecipeUnit(row.package_unit), name)
  if (!isCounted(row)) return false
  if (!stored || isCounted(stored)) return () => true
  // What is counted in pieces here stays so: the list can only speak of packages itself.
  return namesPackages(row, stored, says) && says
}

/** A supplier's list goes on counting in boxes, though its goods are counted in bottles since it came first. */
function speaksOfPackages(row: ProductDraft, stored: ProductRow, unit: string, says: Says): boolean {
  const name = textOf(stored.sale_package_unit).toUpperCase()
  return (unit === name || (isPacket(unit) && isPacket(name))) && namesPackages(row, stored, says)
}

/** Other lists name a bottle's price beside the unit of its box: the figure says which of the two it is. */
function namesPackages(row: ProductDraft, { sale_unit_price, cost }: ProductRow, says: Says): boolean {
  if (says('price')) return isOfPackage(row.price, sale_unit_price || cost, row)
  return says('cost') && isOfPackage(row.cost, cost || sale_unit_price, row)
}

/** Whether a figure is nearer to that of a whole package than to that of a loose unit. */
const isOfPackage = (figure: unknown, loose: unknown, row: ProductDraft): boolean =>
  positive(figure) ** 2 > positive(loose) ** 2 * packageFactor(row)

/** Three boxes at 60,00 are thirty-six bottles, and none of them costs 60,00. What wasn't said of a box stays as it is. */
function openPackages(row: ProductDraft, { news, says }: Pick<ProductContext, 'news' | 'says'>, isOfBox: Says): void {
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
