import { type Fields, idOf, isSet, numberOf, textOf } from '../../../common/fields'
import { isServiceType } from '../../../common/pricing/catalog-price'
import { fractionalStockQuantity, variantFractionStockInfo } from '../../../common/pricing/fractions'
import { availableBase, productPackageInfo } from '../../../common/pricing/package'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { kitComponents } from '../../catalog/kits'
import { type ProductRow, productsByIds, type VariantRow, variantsByProduct } from '../../catalog/product-rows'
import { recipeSnapshotForProduct } from '../../catalog/recipes'
import { Failure } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'

export const saleAllowsNegativeStock = (): boolean => getSetting('stock_allow_negative_sale') !== '0'

const amount = (value: number) => value.toLocaleString('pt-BR', { maximumFractionDigits: 3 })
const blocked = (message: string) => new Failure('SALE_STOCK_BLOCKED', message)

type Demand = { name: string; asked: number; available: number }

/**
 * Refuses lines for which the stock does not suffice, where the shop does not sell below zero. The whole sale counts
 * together: two lines of 2 do not fit a stock of 3.
 */
export function validateSaleStockPolicy(
  lines: readonly Fields[],
  { allowNegative = saleAllowsNegativeStock() } = {},
): void {
  if (allowNegative) return
  const sold = lines.filter(line => !isReturnableSaleCharge(line) && !isServiceType(line.product_type) && idOf(line.id))
  const products = productsByIds(sold.map(line => idOf(line.id)))
  const variants = variantsByProduct(products.keys())
  const demands = new Map<string, Demand>()
  const add = (key: string, name: string, asked: number, available: number) => {
    const demand = demands.get(key) ?? { name, asked: 0, available }
    demand.asked += asked
    demands.set(key, demand)
  }
  const addComponent = (product: ProductRow | undefined, asked: number, gone: string) => {
    if (product?.active !== 1 || textOf(product.deleted_at)) throw blocked(gone)
    // In stock units, so that a component that is also sold by itself is counted once.
    const capacity = productPackageInfo(product).capacityBase
    add(`product:${product.id}`, product.name, asked / capacity, availableBase(product) / capacity)
  }

  for (const line of sold) {
    const product = products.get(idOf(line.id))
    const quantity = numberOf(line.quantity)
    if (product?.active !== 1 || textOf(product.deleted_at))
      throw blocked(
        `O produto ${product?.name ?? textOf(line.name)} não está disponível. Atualize o catálogo antes de vender.`,
      )
    if (isSet(product.recipe_enabled)) {
      const recipe = recipeSnapshotForProduct(product, quantity)
      const parts = productsByIds(recipe.components.map(part => part.componentProductId))
      for (const part of recipe.components) addComponent(parts.get(part.componentProductId), part.requiredBase, '')
      if (recipe.stockMode === 'manual') add(`combo:${product.id}`, product.name, quantity, product.stock)
      continue
    }
    const kit = kitComponents(state.db, product.id)
    if (kit.length) {
      const parts = productsByIds(kit.map(part => part.component_product_id))
      const gone = `Um componente do kit ${product.name} não está mais disponível. Atualize o cadastro antes de vender.`
      for (const part of kit) {
        const component = parts.get(part.component_product_id)
        const capacity = component ? productPackageInfo(component).capacityBase : 1
        addComponent(component, part.quantity * quantity * capacity, gone)
      }
      continue
    }
    const sizes = variants.get(product.id)?.filter(({ active }) => active === 1) ?? []
    const variant = sizes.find(({ id }) => id === idOf(line.variant_id))
    if (variant && hasOwnStock(product, variant)) {
      // A combo takes the only size there is by its product's name.
      const key = sizes.length > 1 ? `variant:${variant.id}` : `product:${product.id}`
      add(key, `${product.name} • ${variant.name}`, quantity, variant.stock)
    } else
      add(
        `product:${product.id}`,
        product.name,
        fractionalStockQuantity(product, line, quantity, variant),
        product.stock,
      )
  }
  for (const { name, asked, available } of demands.values())
    if (asked > available + 0.000001)
      throw blocked(
        `${name} está sem estoque suficiente. Solicitado: ${amount(asked)}; disponível: ${amount(available)}. A venda foi mantida aberta.`,
      )
}

const hasOwnStock = (product: ProductRow, variant: VariantRow) => !variantFractionStockInfo(product, variant).enabled
