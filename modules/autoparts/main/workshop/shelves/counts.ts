/*
 * Takes in physical counts of stock and lists the earlier ones. countStock checks the request,
 * works out the difference from the stock so far, and then writes shelf, product and count row in
 * one transaction; the catalogue and the audit log are told after that. A count without a shelf is
 * one of the whole product and leaves the shelves as they are.
 */
import { type Fields, idOf, textOf, writtenNumber } from '../../../../../common/fields'
import { soundAmount } from '../../../../../common/money'
import { afterCatalogChange } from '../../../../../main/catalog/after-change'
import { setStock } from '../../../../../main/catalog/price-and-stock/stock'
import { productById } from '../../../../../main/catalog/product-rows'
import { partLocations, shelfCounts } from '../../../../../main/database/schema/autoparts'
import type { RowOf } from '../../../../../main/database/schema/table'
import { statement } from '../../../../../main/database/statements'
import { insertRow, updateRow } from '../../../../../main/database/write-row'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { shortText } from '../../../common/values'
import { noteChange } from '../../audit'
import type { LocationRow, ProductRow } from '../../records'
import { locationsOf } from './locations'

/** Nothing typed is not nothing counted. */
function countedIn(value: unknown): number {
  // NaN stands for an empty field, so that it cannot pass for a count of zero. A number is taken
  // as it is, a text goes through writtenNumber.
  const typed = textOf(value)
  return typed === '' ? Number.NaN : typeof value === 'number' ? value : writtenNumber(typed)
}

/** What somebody found on the shelf becomes the stock: of one shelf, and with it of the product, or of the product. */
export function countStock(request: Fields): { ok: true; product: ProductRow; locations: LocationRow[] } {
  const [productId, locationId] = [request.productId, request.stockLocationId].map(idOf) as [number, number]
  const counted = countedIn(request.countedQuantity)
  // Written as a negation because NaN fails each comparison: "counted < 0" would let it through.
  // Zero is a valid count.
  if (!productId || !(counted >= 0)) throw new Error('Informe o produto e a quantidade física contada.')
  soundAmount(counted)
  const product = productById(productId)
  if (!product) throw new Error('Produto não encontrado.')
  // Only active shelves of this very product, so the id of another product's shelf is not found.
  const shelves = locationsOf(productId)
  const location = shelves.find(({ id }) => id === locationId)
  // Without this, a wrong shelf id would be taken for a count of the whole product.
  if (locationId && !location) throw new Error('Localização de estoque não encontrada.')

  const stamp = now()
  const previous = (location ?? product).stock
  // Rounding removes binary remainders: 0.3 - 0.1 is stored as 0.2, not 0.19999999999999998.
  const difference = Number((counted - previous).toFixed(9))
  const { currentOperator, db } = state
  // A null shelf marks a count of the whole product. The default reason is for a missing one only;
  // an empty text stays empty.
  const count = {
    product_id: productId,
    stock_location_id: location?.id ?? null,
    counted_quantity: counted,
    previous_quantity: previous,
    difference,
    source: 'desktop',
    reason: shortText(request.reason ?? 'Inventário físico', 500),
    counted_by: shortText(currentOperator?.name) || 'Operador',
    counted_at: stamp,
    created_at: stamp,
  }
  db.transaction(() => {
    if (location) updateRow(db, partLocations, location.id, { stock: counted, updated_at: stamp })
    // The shelves were read before the update, so the counted one still holds its old stock and
    // has to be swapped here. With shelves of 4 and 6 and the first counted as 5, the product gets
    // 11.
    const sum = shelves.reduce((all, shelf) => all + (shelf === location ? counted : shelf.stock), 0)
    setStock(product, location ? Number(sum.toFixed(9)) : counted, stamp)
    insertRow(db, shelfCounts, count)
  })()
  // Told after the transaction, so a count that was rolled back is not announced.
  afterCatalogChange({ ids: [productId], reason: 'da contagem física do estoque', source: 'autoparts-counted' })
  noteChange('autoparts.inventory.counted', {
    productId,
    stockLocationId: location?.id ?? null,
    countedQuantity: counted,
    previousQuantity: previous,
    difference,
    reason: count.reason,
  })
  const locations = locationsOf(productId).sort(
    (one, other) => one.store_name.localeCompare(other.store_name) || one.warehouse.localeCompare(other.warehouse),
  )
  return { ok: true, product: productById(productId)!, locations }
}

/**
 * The shelf columns come by a left join and are null when the whole product was counted.
 */
export type CountRow = RowOf<typeof shelfCounts> & { product_name: string } & {
  [Column in 'store_name' | 'warehouse' | 'aisle' | 'shelf' | 'bin_location']: string | null
}

/** The latest counts, of one product or of all. */
export function countHistory({ productId, limit }: Fields = {}): CountRow[] {
  const product = idOf(productId)
  // Without a product the condition becomes 0 = 0, which holds for each row. The limit is 300 if
  // none is given and 1000 at most.
  return statement<CountRow>(
    state.db,
    `SELECT i.*, p.name AS product_name, l.store_name, l.warehouse, l.aisle, l.shelf, l.bin_location
     FROM autoparts_inventory_counts i JOIN products p ON p.id = i.product_id
       LEFT JOIN autoparts_stock_locations l ON l.id = i.stock_location_id
     WHERE ${product ? 'i.product_id = @product' : '@product = 0'}
     ORDER BY i.counted_at DESC, i.id DESC LIMIT @limit`,
  ).all({ product, limit: Math.min(1000, idOf(limit) || 300) })
}
