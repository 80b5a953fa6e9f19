/*
 * Turns the requested lines into goods ready to be taken, with quantity and cost in the unit of
 * the stock. Lines are merged by product and size, matched to their products, resolved to a size
 * or portion, converted, and then measured against the stock. Nothing is written here, and the
 * first line that fails refuses the whole request. Stock is judged line by line, so two portions
 * drawn from one product are weighed together only when stock.ts takes them.
 */
import { type Fields, idOf, isSet, listOf, textOf, writtenNumber } from '../../../common/fields'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { productAsSold, variantFractionStockInfo } from '../../../common/pricing/fractions'
import type { RecipeSnapshot } from '../../../common/pricing/recipe'
import { decimals } from '../../../common/pricing/rounding'
import { kitsAmong } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { recipeSnapshotForProduct } from '../../catalog/recipes'
import { state } from '../../frame/state'
import { quantityText } from '../../returns/goods/stock'
import { roundStockQuantity } from '../../stock/alerts/recommendation'

type Asked = { productId: number; variantId: number; quantity: number }

/** Goods as they leave the shelf. */
export type UsedGoods = {
  product: ProductRow
  /** Which size or portion was named. */
  variant: VariantRow | null
  /** The size whose stock goes down; a portion has none of its own. */
  size: VariantRow | null
  /** In the unit that the stock is counted in. */
  quantity: number
  /**
   * Per unit of quantity, so that the two multiplied give the cost of the line.
   */
  unitCost: number
  /**
   * Set when components are to be taken; null means that the product's or size's own stock goes
   * down.
   */
  recipe: RecipeSnapshot | null
}

export const shortOf = ({ name, stock }: Pick<ProductRow, 'name' | 'stock'>): string =>
  `Estoque insuficiente para ${name}. Disponível: ${quantityText(stock)}.`

/** The same product and size is one line, however often it is named. */
function askedGoods(items: unknown): Asked[] {
  const lines = listOf(items)
  if (!lines.length) throw new Error('Adicione pelo menos um produto ao consumo.')
  const merged = new Map<string, Asked>()
  for (const line of lines) {
    const productId = idOf(line.productId)
    const variantId = idOf(line.variantId) || idOf(line.variant_id)
    const quantity = roundStockQuantity(writtenNumber(textOf(line.quantity)))
    // Written as a negation so that NaN is refused along with zero and negative amounts. The
    // quantity is already rounded, so one that rounds to zero fails too.
    if (!productId || !(quantity > 0)) throw new Error('Confira os produtos e quantidades do consumo.')
    // Product 7 in size 3, named once with 1.5 and once with 2, shares the key 7:3 and becomes one
    // line of 3.5, so the stock is checked against the full amount.
    const key = `${productId}:${variantId}`
    const before = merged.get(key)?.quantity ?? 0
    merged.set(key, { productId, variantId, quantity: roundStockQuantity(before + quantity) })
  }
  return [...merged.values()]
}

/** What is to be used up, with its cost. Refuses what has no stock of its own or not enough of it. */
export function usedGoods(items: unknown): UsedGoods[] {
  const asked = askedGoods(items)
  const ids = asked.map(({ productId }) => productId)
  const products = productsByIds(ids)
  const variants = variantsByProduct(ids)
  const kits = kitsAmong(state.db, ids)
  return asked.map(line => {
    const product = products.get(line.productId)
    // A product that was not found is refused here as well, since its active is undefined and not
    // 1.
    if (product?.active !== 1 || textOf(product.deleted_at)) throw new Error('Um dos produtos não está mais ativo.')
    if (isServiceType(product.product_type))
      throw new Error(`“${product.name}” é serviço e não possui estoque para consumo.`)
    if (kits.has(product.id))
      throw new Error(`“${product.name}” é um kit e não possui estoque próprio. Lance as peças dele.`)
    // Inactive variants are dropped first, so a product that has no others is treated as one
    // without variants.
    const active = variants.get(product.id)!.filter(variant => variant.active === 1)
    const goods = asStocked(product, chosenVariant(product, active, line.variantId), line.quantity)
    assertEnough(goods)
    return goods
  })
}

const isPortion = (product: Fields, variant: VariantRow) => variantFractionStockInfo(product, variant).enabled

/**
 * Null stands for the plain product. That is allowed without a variant id only if every active
 * variant is a portion, because a size has its own stock and must be named.
 */
function chosenVariant(product: ProductRow, active: readonly VariantRow[], variantId: number): VariantRow | null {
  const chosen = active.find(({ id }) => id === variantId)
  if (variantId && !chosen)
    throw new Error(`A variação escolhida de “${product.name}” não está ativa. Atualize os produtos e tente novamente.`)
  if (!chosen && active.some(variant => !isPortion(product, variant)))
    throw new Error(`Escolha uma variação de “${product.name}” para registrar o consumo.`)
  return chosen ?? null
}

function asStocked(product: ProductRow, variant: VariantRow | null, quantity: number): UsedGoods {
  const portion = variant && isPortion(product, variant) ? variantFractionStockInfo(product, variant) : null
  if (portion) {
    // Two glasses leave the barrel as 0.6 L: so they are counted, listed and given back.
    const { cost } = productAsSold<Fields>(product, {}, variant)
    // A portion that costs 1.50 with a multiplier of 0.3 costs 5.00 per stock unit, so two of
    // them, 0.6 units, still come to 3.00.
    const taken = decimals(quantity * portion.stockMultiplier, 9)
    return {
      product,
      variant,
      size: null,
      quantity: taken,
      unitCost: Number(cost) / portion.stockMultiplier,
      recipe: null,
    }
  }
  // The snapshot covers the whole quantity of the line and is made only where no variant was
  // chosen.
  const recipe =
    isSet(product.recipe_enabled) && !variant
      ? recipeSnapshotForProduct(product, quantity, { validateStock: true, allowNegative: false })
      : null
  // A size without a cost has its product's.
  return { product, variant, size: variant, quantity, unitCost: variant?.cost || product.cost, recipe }
}

/**
 * A size is held to its own stock and to the product's, because stock.ts refuses a movement that
 * leaves either below zero. A line with a recipe skips the product's stock here, as its goods come
 * from the components.
 */
function assertEnough({ product, size, quantity, recipe }: UsedGoods): void {
  // The small margin lets 0.3 be taken from a stock that arithmetic has left at 0.2999999999.
  if (size && size.stock + 0.000001 < quantity)
    throw new Error(`Estoque insuficiente na variação ${size.name}. Disponível: ${quantityText(size.stock)}.`)
  if (!recipe && product.stock + 0.000001 < quantity) throw new Error(shortOf(product))
}
