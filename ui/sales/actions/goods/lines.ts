import { type Fields, idOf, isSet, listOf, numberOf, positive, textOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import { decimals } from '../../../../common/pricing/rounding'
import { lineTotal } from '../../../../common/pricing/totals'

/** A line of a sale that is written by hand, before its surcharge. */
export type GoodsLine = {
  key: string
  productId: number
  variantId?: number
  name: string
  /** What one wants to know of it beside its price. */
  hint: string
  unit: string
  quantity: number
  unitPrice: number
}

/** Something that was found: a product, or one of its sizes. */
export type Offer = Omit<GoodsLine, 'quantity' | 'hint'> & {
  /** Its own ones first. */
  codes: string[]
  stock: number
  product: Fields
}

/** What names a thing that is sold: a sale may have it in two lines. */
export const offerKey = ({ productId, variantId }: Pick<GoodsLine, 'productId' | 'variantId'>): string =>
  `${productId}:${variantId ?? ''}`

export function offersOf(product: Fields): Offer[] {
  const sizes = isSet(product.fraction_sale_enabled) ? [] : listOf(product.variants).filter(size => isSet(size.active))
  const offer = (sold: Fields, name: string, variantId?: number): Offer => ({
    key: offerKey({ productId: idOf(product.id), variantId }),
    productId: idOf(product.id),
    ...(variantId && { variantId }),
    name,
    unit: textOf(product.unit) || 'UN',
    unitPrice: positive(sold.price) || positive(product.price),
    codes: [sold.sku, sold.barcode, product.sku, product.barcode].map(textOf).filter(Boolean),
    stock: numberOf(sold.stock),
    product,
  })
  const name = textOf(product.name)
  if (!sizes.length) return [offer(product, name)]
  return sizes.map(size => offer(size, `${name} • ${textOf(size.name)}`, idOf(size.id)))
}

/** The same thing again is one more of it. */
export function withOneMore(lines: readonly GoodsLine[], line: GoodsLine): GoodsLine[] {
  const same = lines.find(other => offerKey(other) === offerKey(line))
  if (!same) return [...lines, line]
  return lines.map(other => (other === same ? { ...other, quantity: decimals(other.quantity + 1, 3) } : other))
}

export const goodsTotal = (lines: readonly GoodsLine[]): number =>
  roundCurrency(lines.reduce((sum, { unitPrice, quantity }) => sum + lineTotal(unitPrice, quantity), 0))

export const asRequested = (lines: readonly GoodsLine[]) =>
  lines.map(({ productId, variantId, quantity, unitPrice }) => ({
    productId,
    quantity,
    unitPrice,
    ...(variantId && { variantId }),
  }))
