import { type Fields, idOf, isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { decimals } from '../../../../common/pricing/rounding'
import { formatQuantity3 } from '../../../shell/words/formats'

/** Goods that are to be written off: a product, or one of its sizes. */
export type LostGoods = {
  productId: number
  variantId: number | null
  name: string
  quantity: number
  stock: number
  unit: string
  cost: number
}

/** The sizes of a product that was found, each with a stock of its own. Portions of a box or a barrel have none. */
export const sizesOf = (product: Fields): Fields[] =>
  isSet(product.fraction_sale_enabled) ? [] : listOf(product.variants).filter(({ active }) => isSet(active))

export const goodsOf = (product: Fields, size: Fields | undefined, quantity: number): LostGoods => ({
  productId: idOf(product.id),
  variantId: size ? idOf(size.id) : null,
  name: [product.name, size?.name].map(textOf).filter(Boolean).join(' • '),
  quantity,
  stock: numberOf((size ?? product).stock),
  unit: textOf(product.unit) || 'UN',
  cost: numberOf(size?.cost) || numberOf(product.cost),
})

const isSame = (one: LostGoods, other: LostGoods) =>
  one.productId === other.productId && one.variantId === other.variantId

/** The same goods once more are more of them. Refuses what the shop doesn't have. */
export function withGoods(listed: readonly LostGoods[], added: LostGoods): LostGoods[] {
  if (!(added.quantity > 0)) throw new Error('Informe uma quantidade válida.')
  const before = listed.find(goods => isSame(goods, added))?.quantity ?? 0
  const all = { ...added, quantity: decimals(before + added.quantity, 6) }
  if (all.quantity > all.stock + 0.000001)
    throw new Error(`Estoque insuficiente. Disponível: ${formatQuantity3(all.stock)} ${all.unit}.`)
  return before ? listed.map(goods => (isSame(goods, added) ? all : goods)) : [...listed, all]
}

export const lossOf = ({ quantity, cost }: LostGoods): number => quantity * cost

export const stockValue = (listed: readonly LostGoods[]): number =>
  roundCurrency(listed.reduce((sum, goods) => sum + lossOf(goods), 0))
