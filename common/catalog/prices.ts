import { type Fields, isSet, positive } from '../fields'
import { productFinancials } from '../pricing/financials'
import { packageFactor } from '../pricing/package'
import { decimals } from '../pricing/rounding'

/*
 * What follows a product's price: that of a loose unit, that of a closed package, and the margin. The editor asks here while
 * somebody types, the catalog whenever anybody else has changed a price.
 */

/** What one unit costs. Nobody edits the loose price of what is not sold loose: it may be years old. */
export function unitPriceOf(product: Fields): number {
  const [loose, price] = [positive(product.sale_unit_price), positive(product.price)]
  return isSet(product.fraction_sale_enabled) ? loose || price : price || loose
}

/**
 * What a closed package costs after a change of its product: as much as its content, unless it had a price of its own. One
 * that is not sold, and never was, has none.
 */
export function packagePriceAfter(before: Fields, now: Fields): number {
  const own = positive(before.sale_package_price)
  if (!own && !isSet(now.fraction_sale_enabled)) return 0
  const followed = (positive(before.sale_unit_price) || positive(before.price)) * packageFactor(before)
  const content = unitPriceOf(now) * packageFactor(now)
  return own && (content === followed || Math.abs(own - followed) > lostCents(before)) ? own : decimals(content, 2)
}

/** A twelfth of 59,90 is 4,99, and twelve of those are 59,88. Of many small units it is too much to tell. */
function lostCents(product: Fields): number {
  const factor = packageFactor(product)
  return factor <= 60 ? Math.max(0.011, factor * 0.005 + 0.001) : 0.011
}

/** A stored product with the loose and package prices at which it would be sold so today. */
export const withPricesOfToday = <Product extends Fields>(product: Product): Product => ({
  ...product,
  sale_unit_price: unitPriceOf(product),
  sale_package_price: packagePriceAfter(product, product),
})

/** What its price earns over its cost, in percent, after tax and other costs; 0 while the cost is not known. */
export function earnedMargin(product: Fields): number {
  const { cost, netProfit } = productFinancials(product, { price: product.price })
  const margin = cost > 0 ? decimals((netProfit / cost) * 100, 2) : 0
  return isSet(product.recipe_enabled) ? margin : Math.max(0, margin)
}
