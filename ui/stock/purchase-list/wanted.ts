import { isSet, positive, textOf } from '../../../common/fields'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { decimals } from '../../../common/pricing/rounding'
import { lineTotal } from '../../../common/pricing/totals'
import type { Offer } from '../../sales/actions/goods/lines'
import { sizeOf } from '../entry/draft'

/** Something that somebody wants to buy: a product, or one of its sizes. */
export type Wanted = {
  key: string
  productId: number
  variantId: number
  name: string
  unit: string
  stock: number
  cost: number
  quantity: number
  /** Its presentations share one stock, and that is what is bought. */
  sharesStock: boolean
}

/** Nothing for a service, which no shelf lacks. */
export function wantedFrom(offer: Offer): Wanted | undefined {
  const { key, productId, variantId = 0, name, unit, stock, product } = offer
  if (isServiceType(product.product_type)) return undefined
  return {
    ...{ key, productId, variantId, name, stock },
    unit: { weight: 'KG', meter: 'M' }[textOf(product.product_type)] ?? unit.toUpperCase(),
    cost: positive(sizeOf(offer)?.cost) || positive(product.cost),
    quantity: 1,
    sharesStock: isSet(product.fraction_sale_enabled),
  }
}

/** Two codes that were read one after the other are both there, be it the same one. */
export const withOneMore = (goods: readonly Wanted[], found: Wanted): Wanted[] =>
  goods.some(({ key }) => key === found.key)
    ? goods.map(one => (one.key === found.key ? { ...one, quantity: decimals(one.quantity + 1, 6) } : one))
    : [...goods, found]

export const costOfWanted = (goods: readonly Wanted[]): number =>
  goods.reduce((sum, { cost, quantity }) => sum + lineTotal(cost, quantity), 0)
