import { type Fields, idOf, isSet, numberOf } from '../../../common/fields'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { fractionalStockQuantity, variantFractionStockInfo } from '../../../common/pricing/fractions'
import { availableBase, productPackageInfo } from '../../../common/pricing/package'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { kitComponents } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { Failure } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import type { ShelfGoods } from '../../stock/away/taken-from-shelf'
import { wasEverCounted } from '../../stock/ever-counted'
import { recipeAsSold } from './recipe-usage'

export const saleAllowsNegativeStock = (): boolean => getSetting('stock_allow_negative_sale') !== '0'

const amount = (value: number) => value.toLocaleString('pt-BR', { maximumFractionDigits: 3 })

/**
 * Whether no more of a product can be promised than there is. The stock of what nobody ever counted says nothing, so there
 * the shop's own rule holds.
 */
export const isBoundByStock = (productId: number): boolean => !saleAllowsNegativeStock() || wasEverCounted(productId)

type Demand = { productId: number; name: string; asked: number; available: number }

type Policy = {
  allowNegative?: boolean
  /** What of these lines the customer has already, or had before they were changed: only what is more can be refused. */
  before?: readonly Fields[]
  /** Under which names a count notes what has left with these lines: the stock lacks that already. */
  documents?: readonly string[]
}

/**
 * Refuses lines for which the stock does not suffice, where the shop does not sell below zero. The whole sale counts
 * together: two lines of 2 do not fit a stock of 3. Whether goods are still for sale is asked where they are priced.
 */
export function validateSaleStockPolicy(
  lines: readonly Fields[],
  { allowNegative = saleAllowsNegativeStock(), before = [], documents = [] }: Policy = {},
): void {
  if (allowNegative) return
  const had = demandsOf(before)
  const counted = countedWithout(documents)
  for (const [key, { productId, name, asked, available: inBooks }] of demandsOf(lines)) {
    const available = inBooks + (counted.get(key) ?? 0)
    const isMore = asked > (had.get(key)?.asked ?? 0) + tolerance
    if (isMore && asked > available + tolerance && isBoundByStock(productId))
      throw new Failure(
        'SALE_STOCK_BLOCKED',
        `${name} está sem estoque suficiente. Solicitado: ${amount(asked)}; disponível: ${amount(available)}. A venda foi mantida aberta.`,
      )
  }
}

const tolerance = 0.000001

/** What was out with these documents when its shelf was counted, by the same keys as the demands. */
function countedWithout(documents: readonly string[]): Map<string, number> {
  const counted = new Map<string, number>()
  if (!documents.length) return counted
  const add = (key: string, quantity: number) => counted.set(key, (counted.get(key) ?? 0) + quantity)
  const rows = statement<ShelfGoods>(
    state.db,
    `SELECT product_id, variant_id, quantity FROM stock_counted_away
     WHERE document IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(documents))
  for (const { product_id, variant_id, quantity } of rows) {
    add(`product:${product_id}`, quantity)
    if (variant_id) add(`variant:${variant_id}`, quantity)
  }
  return counted
}

/** What lines take from each stock, and what is there. */
function demandsOf(lines: readonly Fields[]): Map<string, Demand> {
  const demands = new Map<string, Demand>()
  const sold = lines.filter(line => !isReturnableSaleCharge(line) && !isServiceType(line.product_type) && idOf(line.id))
  const products = productsByIds(sold.map(line => idOf(line.id)))
  const variants = variantsByProduct(products.keys())
  const add = (key: string, { id, name }: Pick<ProductRow, 'id' | 'name'>, asked: number, available: number) => {
    const demand = demands.get(key) ?? { productId: id, name, asked: 0, available }
    demand.asked += asked
    demands.set(key, demand)
  }
  const addComponent = (product: ProductRow, asked: number) => {
    // In stock units, so that a component that is also sold by itself is counted once.
    const capacity = productPackageInfo(product).capacityBase
    add(`product:${product.id}`, product, asked / capacity, availableBase(product) / capacity)
  }

  for (const line of sold) {
    const product = products.get(idOf(line.id))
    const quantity = numberOf(line.quantity)
    if (!product) continue
    if (isSet(product.recipe_enabled)) {
      const recipe = recipeAsSold(product, quantity)
      const parts = productsByIds(recipe.components.map(part => part.componentProductId))
      for (const part of recipe.components) addComponent(parts.get(part.componentProductId)!, part.requiredBase)
      if (recipe.stockMode === 'manual') add(`product:${product.id}`, product, quantity, product.stock)
      continue
    }
    const kit = kitComponents(state.db, product.id)
    if (kit.length) {
      const parts = productsByIds(kit.map(part => part.component_product_id))
      for (const part of kit) {
        const component = parts.get(part.component_product_id)!
        addComponent(component, part.quantity * quantity * productPackageInfo(component).capacityBase)
      }
      continue
    }
    const sizes = variants.get(product.id)!
    const variant = sizes.find(({ id }) => id === idOf(line.variant_id))
    if (variant && hasOwnStock(product, variant)) {
      // A combo takes the only size there is by its product's name.
      const isOnlyOne = variant.active === 1 && sizes.filter(({ active }) => active === 1).length === 1
      const key = isOnlyOne ? `product:${product.id}` : `variant:${variant.id}`
      add(key, { id: product.id, name: `${product.name} • ${variant.name}` }, quantity, variant.stock)
    } else
      add(`product:${product.id}`, product, fractionalStockQuantity(product, line, quantity, variant), product.stock)
  }
  return demands
}

const hasOwnStock = (product: ProductRow, variant: VariantRow) => !variantFractionStockInfo(product, variant).enabled
