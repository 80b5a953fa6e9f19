import { discountOfPackages, figuresOfContent, isPacked, packageOf } from '../../../../common/catalog/packed'
import { packagePriceAfter } from '../../../../common/catalog/prices'
import { numberOf, positive, textOf } from '../../../../common/fields'
import { packageFactor } from '../../../../common/pricing/package'
import { roundTo } from '../../../../common/pricing/rounding'
import { normalizeRecipeUnit } from '../../../../common/pricing/units'
import { packageUnitOf } from '../../../../common/purchasing/package-units'
import type { ProductDraft } from '../../product/rules'
import type { ProductRow } from '../../product-rows'
import type { ImportField } from '../fields'
import type { ProductContext } from './product'

const measures = ['KG', 'M', 'L', 'ML']

type Context = Pick<ProductContext, 'news' | 'says'>
type Says = Context['says']

/** Settles what a closed package holds and costs, and what a loose unit does. `unit` is what the row says of it. */
export function packagesOf(
  row: ProductDraft,
  stored: ProductRow | undefined,
  unit: string,
  { news, says }: Context,
): void {
  const bothWays = row.fraction_sale_enabled === 1
  const begins = bothWays && stored?.fraction_sale_enabled !== 1
  if (begins) {
    // Weighed goods that come in sacks are no goods of the scale: there a sack would hold one kilo.
    if (row.product_type === 'weight' || row.product_type === 'meter') row.product_type = 'product'
    if (measures.includes(unit) && !news('package_unit')) row.package_unit = unit
  }
  if (bothWays) {
    const { name, ofStored, isOfBox } = packagesMeant(row, stored, { news, says }, begins)
    openPackages(row, { news, says }, isOfBox)
    if (ofStored && positive(row.quantity_price_value) && !says('quantity_price_value'))
      Object.assign(row, discountOfPackages(row))
    if (begins && name) row.sale_package_unit = name
    if (isOfBox('price')) return
    // The price of a loose unit is the product's price; whichever of the two the row changes counts.
    const changedPrice = news('price') && !news('sale_unit_price')
    const price = positive((!changedPrice && row.sale_unit_price) || row.price)
    Object.assign(row, { price, sale_unit_price: price })
  }
  if (!says('sale_package_price')) row.sale_package_price = packagePriceAfter(stored ?? {}, row)
}

/** What the package is called, and which figures are those of whole packages. */
function packagesMeant(row: ProductDraft, stored: ProductRow | undefined, { news, says }: Context, begins: boolean) {
  // Before goods were sold so, nobody chose what their package is called.
  const chosenName = (!begins || says('sale_package_unit')) && textOf(row.sale_package_unit)
  const isCounted = (unit: unknown) => isPacked({ unit }, normalizeRecipeUnit(row.package_unit), chosenName)
  const told = toldPrice(row, says)
  // What has been sold at the price of a sack was one, whatever its unit says.
  const wasSold = told > 0 && positive(stored?.price) > 0
  const ofStored = begins && (wasSold ? isOfPackage(stored?.price, told, row) : isCounted(stored?.unit))
  // As it was written: a bale is no unit of its own here, and still no bottle.
  const unit = news('unit') || (says('unit') && stored?.unit)
  const named = packageOf({ unit: packageUnitOf(unit) || unit })
  const isNamed = isCounted(named)
  const known = ofStored ? figuresOfContent(stored!, packageFactor(row)) : stored
  const loose = { price: told || positive(known?.sale_unit_price), cost: positive(known?.cost) }
  // Without a unit, a list that says what a box holds goes on as it began; a mere price is that of a bottle.
  const goesOn = begins ? ofStored : says('fraction_sale_enabled') && loose.price + loose.cost > 0
  const isMeant = told > 0 || (unit ? isNamed : goesOn)
  const ofRow = saidOfPackages(row, loose, says, { isMeant, otherwise: isNamed && says('fraction_sale_enabled') })
  return {
    name: chosenName || (isNamed && named) || (ofStored && packageOf(stored!)),
    ofStored,
    // What the row leaves out is still said of the packages that were counted.
    isOfBox: (field: ImportField) => (says(field) ? ofRow(field) : ofStored),
  }
}

/** The row's own price of a loose unit, if only as its share of a package. */
const toldPrice = (row: ProductDraft, says: Says): number =>
  (says('sale_unit_price') && positive(row.sale_unit_price)) ||
  (says('sale_package_price') ? positive(row.sale_package_price) / packageFactor(row) : 0)

/**
 * Many lists name a bottle's price beside the cost of its box: each figure says which of the two it is. Goods are counted as
 * they are bought, and without a cost as they are sold, unless the list has a price for both.
 */
function saidOfPackages(
  row: ProductDraft,
  { price, cost }: { price: number; cost: number },
  says: Says,
  { isMeant, otherwise }: { isMeant: boolean; otherwise: boolean },
): Says {
  const share = positive(row.cost) / packageFactor(row)
  const ofPrice = isMeant && isOfPackage(row.price, price || cost || share, row)
  const ofCost = isMeant && isOfPackage(row.cost, cost || price, row)
  const ofSold = ofPrice && (otherwise || !says('sale_unit_price'))
  const ofCounts = says('cost') ? ofCost : says('price') ? ofSold : otherwise
  return field => (field === 'price' ? ofPrice : field === 'cost' ? ofCost : ofCounts)
}

/** Whether a figure is nearer to that of a whole package than to that of a loose unit. */
function isOfPackage(figure: unknown, loose: unknown, row: ProductDraft): boolean {
  const factor = packageFactor(row)
  const border = positive(loose) * Math.sqrt(factor)
  // A packet of half a kilo costs less than a kilo.
  return factor < 1 && border > 0 ? positive(figure) < border : positive(figure) > border
}

/** Three boxes at 60,00 are thirty-six bottles, and none of them costs 60,00. What wasn't said of a box stays as it is. */
function openPackages(row: ProductDraft, { news, says }: Context, isOfBox: Says): void {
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
