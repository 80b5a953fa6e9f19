import { partsOfKits } from '../catalog/kits'
import type { products, productVariants } from '../database/schema/catalog'
import type { RowOf } from '../database/schema/table'
import { statement } from '../database/statements'
import { state } from '../frame/state'

export type GoodsTarget = { product: RowOf<typeof products>; variant: RowOf<typeof productVariants> | null }

/**
 * Where goods go that are put into the stock or taken out of it by hand: the product, or the size that holds the stock.
 * Refuses what has no stock of its own, before anything moves.
 */
export function goodsTarget(productId: number, variantId: number | null | undefined): GoodsTarget {
  const { db } = state
  const product = statement<GoodsTarget['product']>(
    db,
    "SELECT * FROM products WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''",
  ).get(productId)
  if (!product) throw new Error('Produto removido ou desativado. Atualize a seleção.')
  const isMadeOfOthers = product.recipe_enabled === 1 || partsOfKits(db, [product.id]).size > 0
  if (isMadeOfOthers || ['service', 'servico', 'serviço'].includes(product.product_type ?? ''))
    throw new Error(
      `${product.name}: o estoque é controlado pelos componentes ou não é mercadoria. Faça a entrada nos produtos físicos.`,
    )
  const sizes = statement<NonNullable<GoodsTarget['variant']>>(
    db,
    'SELECT * FROM product_variants WHERE product_id = ? AND active = 1',
  ).all(productId)
  const variant = sizes.find(({ id }) => id === variantId) ?? null
  if (variantId && !variant) throw new Error('Variação desativada ou inválida. Atualize a seleção.')
  const inPortions = product.fraction_sale_enabled === 1
  if (variant && inPortions)
    throw new Error('A apresentação fracionada compartilha o estoque-base. Selecione o produto-base.')
  if (!variant && sizes.length && !inPortions) throw new Error(`${product.name}: selecione a variação recebida.`)
  return { product, variant }
}
