import { textOf } from '../../../common/fields'
import { soundAmount } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { productAllowsFractionalStock } from '../alerts/recommendation'
import { figure } from '../entry/lines'
import type { PurchaseListOptions, PurchaseSize } from './types'

/** The unit in which something is bought: what is sold by weight or length has no other. */
export const unitOf = ({ product_type, unit }: Pick<ProductRow, 'product_type' | 'unit'>): string =>
  ({ weight: 'KG', meter: 'M' })[textOf(product_type)] ?? (textOf(unit).toUpperCase() || 'UN')

/** Sizes and colours that are bought each for itself. Portions of a box or a bottle share the stock of their product. */
export function sizesOf(productIds: readonly number[]): Map<number, PurchaseSize[]> {
  const rows = statement<PurchaseSize>(
    state.db,
    `SELECT size.id, product_id, size.name, size.stock, size.min_stock, size.cost
     FROM product_variants size CROSS JOIN products ON products.id = product_id
     WHERE product_id IN (SELECT value FROM json_each(?)) AND size.active = 1 AND fraction_sale_enabled <> 1
     ORDER BY pdv_fold(size.name), size.id`,
  ).all(JSON.stringify(productIds))
  const sizes = new Map<number, PurchaseSize[]>()
  for (const row of rows) {
    const known = sizes.get(row.product_id)
    if (known) known.push(row)
    else sizes.set(row.product_id, [row])
  }
  return sizes
}

/** What can be said of a product before it is planned. */
export function purchaseListOptions({ productId }: { productId: number }): PurchaseListOptions {
  const product = productById(Number(productId))
  if (product?.active !== 1 || product.deleted_at || product.product_type === 'service')
    throw new Error('Produto não encontrado, inativo ou de serviço.')
  const unit = unitOf(product)
  return {
    product,
    variants: sizesOf([product.id]).get(product.id) ?? [],
    unit,
    fractional: productAllowsFractionalStock({ ...product, unit }),
    sharedStock: product.fraction_sale_enabled === 1,
  }
}

export type PurchaseGoods = PurchaseListOptions & { size: PurchaseSize | null }

/** What exactly is bought: the product, or one of its sizes. */
export function purchaseGoods(productId: number, variantId: unknown): PurchaseGoods {
  const options = purchaseListOptions({ productId })
  const wanted = Number(variantId ?? 0)
  const size = options.variants.find(({ id }) => id === wanted) ?? null
  if (wanted !== 0 && !size)
    throw new Error('A variação não pertence a este produto ou compartilha o estoque-base. Atualize a seleção.')
  if (!size && options.variants.length) throw new Error('Escolha o tamanho/cor que foi comprado.')
  return { ...options, size }
}

export const exact = (quantity: number): number => decimals(quantity, 6)

const typed = (value: unknown) => figure(typeof value === 'string' ? value.replace(/R\$|\s/gi, '') : value)

/** A quantity as somebody typed it. */
export function quantityOf(value: unknown): number {
  const quantity = exact(typed(value))
  if (!(quantity > 0)) throw new Error('Informe uma quantidade maior que zero.')
  return soundAmount(quantity)
}

/** Half a shirt cannot be bought. */
export function assertWhole(quantity: number, { product, unit, fractional }: PurchaseListOptions): void {
  if (!fractional && !Number.isInteger(quantity))
    throw new Error(`Informe uma quantidade inteira para ${product.name} (${unit}).`)
}

export function costOf(value: unknown): number {
  const cost = typed(value)
  if (!(cost >= 0)) throw new Error('Informe um custo válido, maior ou igual a zero.')
  return soundAmount(cost)
}
