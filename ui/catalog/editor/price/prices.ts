import { isSet, numberOf, positive } from '../../../../common/fields'
import { productFinancials } from '../../../../common/pricing/financials'
import { packageFactor } from '../../../../common/pricing/package'
import { decimals } from '../../../../common/pricing/rounding'
import type { EditedProduct } from '../product'

/*
 * Cost, margin and price hang together: whoever changes one moves another. Each answers the fields that change.
 */

export const unitPriceOf = (product: EditedProduct): number =>
  positive(product.sale_unit_price) || positive(product.price)

/** A closed package keeps a price of its own; until it has one it costs what its content does. */
export function packagePriceFor(product: EditedProduct, unitPrice: number, factor = packageFactor(product)): number {
  const own = numberOf(product.sale_package_price)
  const follows = own <= 0 || Math.abs(own - unitPriceOf(product) * packageFactor(product)) <= 0.011
  return follows ? decimals(Math.max(0, unitPrice) * factor, 2) : own
}

const atPrice = (product: EditedProduct, price: number) => ({
  price,
  ...(isSet(product.fraction_sale_enabled) && {
    sale_unit_price: price,
    sale_package_price: packagePriceFor(product, price),
  }),
})

const suggestedFor = (product: EditedProduct, typed: EditedProduct) =>
  decimals(productFinancials(product, typed).suggested, 2)

export function withCost(product: EditedProduct, cost: number): EditedProduct {
  const figures = { cost, margin_percent: numberOf(product.margin_percent) || 50 }
  return { ...figures, ...atPrice(product, suggestedFor(product, figures)) }
}

export const withMargin = (product: EditedProduct, margin_percent: number): EditedProduct => ({
  margin_percent,
  ...atPrice(product, suggestedFor(product, { margin_percent })),
})

export function withPrice(product: EditedProduct, price: number): EditedProduct {
  // It says nothing of what is to be earned: the margin goes on suggesting a price.
  if (!(price > 0)) return atPrice(product, price)
  const { cost, netProfit } = productFinancials(product, { price })
  const margin = cost > 0 ? (netProfit / cost) * 100 : 0
  const least = isSet(product.recipe_enabled) ? margin : Math.max(0, margin)
  return { ...atPrice(product, price), margin_percent: decimals(least, 2) }
}

export const withSuggestedPrice = (product: EditedProduct): EditedProduct => atPrice(product, suggestedFor(product, {}))
