import { earnedMargin, packagePriceAfter } from '../../../../common/catalog/prices'
import { isSet, numberOf, positive } from '../../../../common/fields'
import { productFinancials } from '../../../../common/pricing/financials'
import { decimals } from '../../../../common/pricing/rounding'
import type { EditedProduct } from '../product'

/*
 * Cost, margin and price hang together: whoever changes one moves another. Each answers the fields that change.
 */

const atPrice = (product: EditedProduct, price: number) => ({
  price,
  ...(isSet(product.fraction_sale_enabled) && {
    sale_unit_price: price,
    sale_package_price: packagePriceAfter(product, { ...product, sale_unit_price: price, price }),
  }),
})

const suggestedFor = (product: EditedProduct, typed: EditedProduct) =>
  decimals(productFinancials(product, typed).suggested, 2)

const isSoldAtLoss = (product: EditedProduct): boolean => decimals(productFinancials(product).netProfit, 4) < 0

/** Only what a price earned over a former cost says what it is to earn over the new one: without either it stays. */
export function withCost(product: EditedProduct, cost: number): EditedProduct {
  const price = positive(product.price)
  if (price && (!positive(product.cost) || !(cost > 0) || isSoldAtLoss(product))) {
    const margin_percent = cost > 0 ? earnedMargin({ ...product, cost }) : product.margin_percent
    return { cost, margin_percent, ...atPrice(product, price) }
  }
  const figures = { cost, margin_percent: numberOf(product.margin_percent) || 50 }
  return { ...figures, ...atPrice(product, suggestedFor(product, figures)) }
}

/** Without a cost there is nothing to add a margin to. */
export const withMargin = (product: EditedProduct, margin_percent: number): EditedProduct => ({
  margin_percent,
  ...atPrice(product, positive(product.cost) ? suggestedFor(product, { margin_percent }) : numberOf(product.price)),
})

export const withPrice = (product: EditedProduct, price: number): EditedProduct => ({
  ...atPrice(product, price),
  // No price says nothing of what is to be earned: the margin goes on suggesting one.
  margin_percent: price > 0 ? earnedMargin({ ...product, price }) : product.margin_percent,
})

export const withSuggestedPrice = (product: EditedProduct): EditedProduct => atPrice(product, suggestedFor(product, {}))
