import type { InvoiceRemovalResult } from '../../../common/purchasing/import'
import { combosUsing } from '../../catalog/combos'
import { ensureProductKeys } from '../../catalog/keys/product-binding'
import { setStock, stockFollowsParts } from '../../catalog/price-and-stock/stock'
import { archiveProduct } from '../../catalog/product/archive'
import { type ProductRow, productById } from '../../catalog/product-rows'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** Those that came into the catalog with these invoices. */
export const createdProductIds = (invoiceIds: readonly number[]): number[] =>
  statement<number>(
    state.db,
    `SELECT DISTINCT product_id FROM purchase_invoice_product_links
     WHERE purchase_invoice_id IN (SELECT value FROM json_each(?)) AND effect = 'created' ORDER BY product_id`,
  )
    .pluck()
    .all(JSON.stringify(invoiceIds)) as number[]

type Archived = Pick<InvoiceRemovalResult, 'archivedCreatedProducts' | 'preservedCreatedProducts'>

/** Takes those out of the catalog that nothing else names. Runs when the invoice's own records are gone. */
export function archiveCreatedProducts(ids: readonly number[], stamp: string): Archived {
  const result: Archived = { archivedCreatedProducts: [], preservedCreatedProducts: [] }
  ensureProductKeys(ids)
  const created = ids.flatMap(id => productById(id) ?? []).filter(product => !product.deleted_at)
  // What a combo is made of is free only when the combo is gone.
  const combosFirst = created.sort((one, other) => other.recipe_enabled - one.recipe_enabled)
  for (const product of combosFirst) {
    const { id, name, stock } = product
    if (isUsedOtherwise(product)) {
      const reason = 'Possui outro vínculo de nota ou saldo de movimentos posteriores.'
      result.preservedCreatedProducts.push({ id, name, reason })
      continue
    }
    archiveProduct(id, stamp)
    // No movement tells the other computers that there is nothing left of it.
    setStock(product, 0, stamp)
    result.archivedCreatedProducts.push({ id, name, previousStock: stock })
  }
  return result
}

const isUsedOtherwise = (product: ProductRow): boolean =>
  namedBy('purchase_invoice_product_links', product) ||
  namedBy('purchase_items', product) ||
  // The stock of a combo is that of its parts and says nothing about it; its sales do.
  (stockFollowsParts(product) ? namedBy('sale_items', product) : hasStock(product)) ||
  combosUsing([product.id])
    .flatMap(id => productById(id) ?? [])
    .some(combo => !combo.deleted_at)

const namedBy = (table: string, { id }: ProductRow): boolean =>
  !!statement(state.db, `SELECT 1 FROM ${table} WHERE product_id = ? LIMIT 1`).get(id)

/** Goods of one size too many and of another too few are no empty shelf. */
const hasStock = ({ id, stock }: ProductRow): boolean =>
  Math.abs(stock) > 0.000001 ||
  !!statement(
    state.db,
    'SELECT 1 FROM product_variants WHERE product_id = ? AND active = 1 AND abs(stock) > 0.000001',
  ).get(id)
