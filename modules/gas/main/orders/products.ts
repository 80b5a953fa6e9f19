/*
 * Decides which products can go on a delivery order and what the order form shows for them: price,
 * free stock and container charge. orderProducts searches the catalog and subtracts what other
 * orders have reserved, while productByThePiece finds a single product under the same conditions.
 * Both share one SQL filter, so what the form offers and what an order accepts cannot drift apart.
 */
import { isSet, numberOf } from '../../../../common/fields'
import { foldSearchText } from '../../../../common/text'
import { forSale, type ProductRow, type VariantRow, variantsByProduct } from '../../../../main/catalog/product-rows'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { containersFor, linkedReturnProduct } from '../../../../main/returns/containers/product'
import { saleCatalogPricing } from '../../../../main/sale/pricing/catalog-pricing'
import { isBoundByStock } from '../../../../main/sale/stock/stock-policy'
import { reservedStock } from '../stock/reserved'

export type OrderProduct = Pick<
  ProductRow,
  'id' | 'name' | 'sku' | 'barcode' | 'unit' | 'price' | 'stock' | 'cloud_sync_key'
> & {
  variant_id: number
  variant_name: string
  /** Nothing where nobody counts them. */
  available: number | null
  /** What one costs that the customer does not bring back, and how many come with each piece. */
  container: { name: string; price: number; perPiece: number } | null
}

/** What leaves the depot by the piece. */
const byThePiece = `product_type = 'product' AND recipe_enabled <> 1 AND fraction_sale_enabled <> 1
  AND upper(unit) IN ('UN', 'UND', 'UNID', 'UNIDADE', 'PC', 'PÇ')`

/**
 * Gives nothing both for an unknown id and for a product that is not sold by the piece.
 */
export const productByThePiece = (id: number): ProductRow | undefined =>
  statement<ProductRow>(state.db, `SELECT * FROM products WHERE id = ? AND ${forSale} AND ${byThePiece}`).get(id)

/**
 * A size without a price above zero costs what its product costs.
 */
export const priceOf = (product: Pick<ProductRow, 'price'>, size?: Pick<VariantRow, 'price'> | null): number =>
  numberOf(size?.price) > 0 ? size!.price : product.price

/** For the form of an order: each size by itself, with what isn't promised to somebody yet. */
export function orderProducts(search: unknown = ''): OrderProduct[] {
  // An empty search becomes %% and so lists the first 60 products by name.
  const text = `%${foldSearchText(search).slice(0, 100).trim()}%`
  const rows = statement<Omit<OrderProduct, 'variant_id' | 'variant_name' | 'available' | 'container'> & Returnable>(
    state.db,
    `SELECT id, name, sku, barcode, unit, price, stock, cloud_sync_key,
       returnable_enabled, return_product_id, return_product_catalog_key, return_quantity
     FROM products WHERE ${forSale} AND ${byThePiece} AND (pdv_fold(name) LIKE @text OR sku LIKE @text OR barcode LIKE @text)
     ORDER BY pdv_fold(name) LIMIT 60`,
  ).all({ text })
  const products = rows.map(row => ({ ...row, container: containerOf(row) }))
  // Read once for the whole list, then added up for each product and size.
  const held = reservedStock(state.db)
  const sum = (fits: (line: (typeof held)[number]) => boolean) =>
    held.filter(fits).reduce((all, { quantity }) => all + quantity, 0)
  const variants = variantsByProduct(products.map(({ id }) => id))
  return products.flatMap(product => {
    // Lines of all sizes count against the stock of the product.
    const free = product.stock - sum(line => line.product_id === product.id)
    // Reservations may exceed the stock; the form then shows 0, not a negative number.
    const available = (left: number) => (isBoundByStock(product.id) ? Math.max(0, left) : null)
    const sizes = variants
      .get(product.id)!
      .filter(({ active }) => active === 1)
      .sort((one, other) => one.name.localeCompare(other.name, 'pt-BR'))
    // A product whose sizes are all inactive is offered as one without sizes.
    if (!sizes.length) return { ...product, variant_id: 0, variant_name: '', available: available(free) }
    // The tighter limit wins. With 10 in stock and 4 reserved, 6 are free; a size with 5 in stock
    // and 3 of those reserved has 2 left, so 2 are available.
    return sizes.map(size => ({
      ...product,
      variant_id: size.id,
      variant_name: size.name,
      price: priceOf(product, size),
      available: available(Math.min(free, size.stock - sum(line => line.variant_id === size.id))),
    }))
  })
}

type Returnable = Pick<
  ProductRow,
  'returnable_enabled' | 'return_product_id' | 'return_product_catalog_key' | 'return_quantity'
>

/**
 * Gives null for a product that is not returnable or whose linked container cannot be found.
 */
function containerOf(product: Returnable): OrderProduct['container'] {
  const container = isSet(product.returnable_enabled) ? linkedReturnProduct(product) : null
  if (!container) return null
  const perPiece = containersFor(1, product.return_quantity)
  // The price is asked for the number of containers that come with one piece.
  return { name: container.name, price: saleCatalogPricing(container, null, perPiece).expectedPrice, perPiece }
}
