/*
 * Keeps the list of shelves for a product and moves stock between them. Reading goes through
 * locationsOf, which sees active rows only; saving retires these and inserts the new list, so
 * shelves get new ids with each save and ids read earlier no longer work. A transfer changes two
 * existing rows and keeps their ids.
 */
import { type Fields, idOf, listOf, numberOf, positive, textOf } from '../../../../../common/fields'
import { soundAmount } from '../../../../../common/money'
import { partLocations } from '../../../../../main/database/schema/autoparts'
import { statement } from '../../../../../main/database/statements'
import { insertRow } from '../../../../../main/database/write-row'
import { now } from '../../../../../main/frame/clock'
import { state } from '../../../../../main/frame/state'
import { shortText } from '../../../common/values'
import { noteChange } from '../../audit'
import type { LocationRow } from '../../records'
import { reader } from '../given'

/* Where a part lies, and how much of it. The product's own stock is another figure: no shelf that is written here
   changes it, and no sale changes a shelf. */

/** A product's shelves, in the order in which they were written. */
export const locationsOf = (productId: number): LocationRow[] =>
  statement<LocationRow>(
    state.db,
    'SELECT * FROM autoparts_stock_locations WHERE product_id = ? AND active = 1 ORDER BY id',
  ).all(productId)

/**
 * Gives 0 for a product without shelves.
 */
const sumOf = (locations: readonly LocationRow[], column: 'stock' | 'reserved_stock'): number =>
  locations.reduce((sum, location) => sum + location[column], 0)

export type ShelvesSaved = { ok: true; locations: LocationRow[]; stock: number; reservedStock: number }

/** Puts the shelves as they are written now in the place of those that a product had. */
export function saveLocations(request: Fields): ShelvesSaved {
  const productId = idOf(request.productId)
  if (!productId) throw new Error('Produto inválido.')
  if (!statement(state.db, 'SELECT 1 FROM products WHERE id = ?').get(productId))
    throw new Error('Produto não encontrado.')
  const stamp = now()
  // The filter has to come first: shelf fills in a store and a warehouse, after which each row
  // would count as named. The rows are made before the transaction, so an amount that is refused
  // leaves the old shelves in place.
  const rows = listOf(request.locations).filter(isNamed).map(shelf)
  const { db } = state
  // Retiring must come before inserting, or the new rows would be switched off too. The old rows
  // are not deleted, so the count history can still join the shelf it names.
  db.transaction(() => {
    statement(
      db,
      'UPDATE autoparts_stock_locations SET active = 0, updated_at = ? WHERE product_id = ? AND active = 1',
    ).run(stamp, productId)
    for (const row of rows)
      insertRow(db, partLocations, { ...row, product_id: productId, created_at: stamp, updated_at: stamp })
  })()
  // Read again for the ids that the inserts gave.
  const locations = locationsOf(productId)
  noteChange('autoparts.stock_locations.saved', {
    productId,
    locations: locations.map(({ id, store_name, warehouse, stock, reserved_stock }) => ({
      id,
      store: store_name,
      warehouse,
      stock,
      reservedStock: reserved_stock,
    })),
  })
  return {
    ok: true,
    locations,
    stock: sumOf(locations, 'stock'),
    reservedStock: sumOf(locations, 'reserved_stock'),
  }
}

/**
 * What can name a shelf. The company is not among them, so a row with that alone is dropped.
 */
const names = ['store_name', 'warehouse', 'aisle', 'shelf', 'bin_location']

/**
 * Judged by the first of these fields that is not empty. A row with nothing but a stock, such as {
 * stock: 7 }, is left out.
 */
const isNamed = (location: Fields): boolean => {
  const given = reader(location)
  return textOf(names.map(given).find(Boolean)) !== ''
}

/**
 * Store and warehouse get a default name, while aisle, shelf and bin may stay empty.
 */
function shelf(location: Fields): Partial<LocationRow> {
  const given = reader(location)
  return {
    company_name: shortText(given('company_name'), 140),
    store_name: shortText(given('store_name'), 140) || 'Loja principal',
    warehouse: shortText(given('warehouse'), 140) || 'Depósito principal',
    aisle: shortText(given('aisle'), 80),
    shelf: shortText(given('shelf'), 80),
    bin_location: shortText(given('bin_location'), 80),
    stock: soundAmount(numberOf(given('stock'))),
    reserved_stock: soundAmount(positive(given('reserved_stock'))),
    min_stock: soundAmount(positive(given('min_stock'))),
    max_stock: soundAmount(positive(given('max_stock'))),
  }
}

/** Carries a part from one shelf to another. */
export function transfer(request: Fields): { ok: true; locations: LocationRow[] } {
  const [productId, from, to] = [request.productId, request.fromLocationId, request.toLocationId].map(idOf)
  const quantity = numberOf(request.quantity)
  // The negated comparison refuses zero, negative amounts and NaN at once. A shelf cannot be its
  // own destination.
  if (!productId || !from || !to || from === to || !(quantity > 0))
    throw new Error('Informe produto, origem, destino e quantidade da transferência.')
  const shelves = locationsOf(productId)
  const origin = shelves.find(({ id }) => id === from)
  if (!origin || !shelves.some(({ id }) => id === to))
    throw new Error('Origem ou destino não encontrado para esta peça.')
  // Reserved stock has to stay. With 5.5 on the shelf and 2 reserved, 3.5 can go, but 3.6 leaves
  // -0.1 and is refused. The small margin forgives floating-point remainders.
  if (origin.stock - origin.reserved_stock - quantity < -0.000001)
    throw new Error('A origem não possui saldo disponível suficiente para transferir.')
  const stamp = now()
  const { db } = state
  // Adds to the stock as it stands in the table, and rounds so that repeated moves gather no
  // remainders. One statement serves both directions.
  const move = statement(
    db,
    'UPDATE autoparts_stock_locations SET stock = ROUND(stock + ?, 9), updated_at = ? WHERE id = ?',
  )
  // Both halves or neither, otherwise goods would vanish or double. The sum of the shelves stays
  // the same.
  db.transaction(() => {
    move.run(-quantity, stamp, from)
    move.run(quantity, stamp, to)
  })()
  noteChange('autoparts.stock.transferred', {
    productId,
    fromLocationId: from,
    toLocationId: to,
    quantity,
    reason: shortText(request.reason, 500),
  })
  return { ok: true, locations: locationsOf(productId) }
}
