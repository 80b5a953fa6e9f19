import { recipeBasis } from '../../../common/catalog/recipe-cost'
import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import type { RecipeSnapshot } from '../../../common/pricing/recipe'
import { normalizeRecipeItems } from '../../../common/pricing/recipe'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { decorateProductRow, decorateProductRows } from '../decorate'
import { decorateProductsWithPurchaseInvoices, invoicePriceSnapshot } from '../invoice-links'
import { productById, productsByIds } from '../product-rows'
import { recipeSnapshotForProduct } from '../recipes'
import { searchProductIds } from '../search'

type Asked = {
  id: number
  invoicePrices451?: boolean
  /** Answers with nothing where there is no such product, for whoever only wants to know that. */
  ifAny?: boolean
}

/** One product for its form, deleted and inactive ones included. */
export function getProduct({ id, invoicePrices451 = false, ifAny = false }: Asked) {
  const stored = productById(idOf(id))
  if (!stored && ifAny) return null as never
  if (!stored) throw new Error('Produto não encontrado.')
  const [row] = decorateProductsWithPurchaseInvoices([decorateProductRow(stored)])
  return invoicePrices451 ? Object.assign(row!, { invoicePrices451: invoicePriceSnapshot(stored) }) : row!
}

/** What a combo that is being edited costs and how many the stock allows. */
export function previewProductRecipe({
  product,
  quantity = 1,
}: {
  product: Fields
  quantity?: number
}): RecipeSnapshot {
  const combo = {
    ...product,
    id: idOf(product.id),
    name: textOf(product.name) || 'Novo combo',
    recipe_enabled: 1,
    recipe_items_json: JSON.stringify(normalizeRecipeItems(product.recipe_items_json)),
  }
  return recipeSnapshotForProduct(combo, Math.max(0.000001, numberOf(quantity) || 1))
}

export type RecipeOptionsRequest = { excludeId?: number; search?: string; selectedIds?: number[]; limit?: number }

/** The products that may become part of a combo. Those already chosen stay on the list whatever is searched. */
export function recipeOptions({ excludeId = 0, search = '', selectedIds = [], limit = 60 }: RecipeOptionsRequest = {}) {
  const pageSize = Math.min(80, Math.max(1, Math.trunc(Number(limit)) || 60))
  const pinned = [...new Set(selectedIds.map(idOf).filter(Boolean))].slice(0, 200)
  const possible = `active = 1 AND COALESCE(deleted_at, '') = '' AND recipe_enabled <> 1
    AND lower(COALESCE(product_type, '')) <> 'service' AND id <> @excludeId`
  const found = (condition: string, ids: readonly number[], most: number) =>
    statement<{ id: number }>(
      state.db,
      `SELECT id FROM products WHERE ${possible} ${condition} ORDER BY natural_sort_key, id LIMIT @most`,
    )
      .all({ excludeId: idOf(excludeId), most, ...(condition ? { ids: JSON.stringify(ids) } : {}) })
      .map(({ id }) => id)

  const among = 'AND id IN (SELECT value FROM json_each(@ids))'
  const searched = textOf(search) !== ''
  const matches = found(searched ? among : '', searched ? searchProductIds(search) : [], pageSize + 1)
  const matchIds = matches.slice(0, pageSize)
  const products = productsByIds([...matchIds, ...pinned])
  const chosen = pinned.length ? found(among, pinned, pinned.length) : []
  const ids = new Set([...matchIds, ...chosen])
  const rows = [...ids].map(id => products.get(id)!)
  return {
    // By the stored figures: a decorated product shows others of its sizes.
    rows: decorateProductRows(rows).map((row, at) => Object.assign(row, { recipeBasis542: recipeBasis(rows[at]!) })),
    matchIds,
    hasMore: matches.length > pageSize,
    limit: pageSize,
  }
}
