import { type Fields, idOf, textOf } from '../../common/fields'
import { packageFactor, sellsByPackage } from '../../common/pricing/package'
import { roundTo } from '../../common/pricing/rounding'
import { countedInPackages } from '../../common/purchasing/counted-goods'
import { openedProducts } from '../database/schema/stock'
import { statement } from '../database/statements'
import { insertRow } from '../database/write-row'
import { state } from '../frame/state'
import { recountLines } from '../invoices/correction/recount'
import { recountLots } from './batches'
import { type GoodsMove, type GoodsMoved, moveGoods } from './movement'

/*
 * A shop that has counted a product in boxes counts it in bottles from some day on. What took boxes before can still be
 * undone: a sale, consumption, a waste, a return. It then brings back the bottles that were in them.
 */

/** What moves goods and can be undone, with the table of its lines. */
const lines = {
  sale: 'sale_items',
  consumption: 'internal_consumption_items',
  waste: 'cost_entry_items',
  return: 'product_return_items',
} as const
type Mover = keyof typeof lines

/**
 * From now on `factor` of its units are what one was: invoices and lots say so at once. Which of the other lines still speak
 * of boxes is told by their ids: sales are dated back, and clocks are set.
 */
export function noteOpened(productId: number, factor: number, unit: string, stamp: string): void {
  recountLines(productId, factor, unit)
  recountLots(productId, factor)
  const last = (mover: Mover) =>
    statement<{ id: number }>(state.db, `SELECT COALESCE(MAX(id), 0) AS id FROM ${lines[mover]}`).get()!.id
  insertRow(state.db, openedProducts, {
    product_id: productId,
    factor,
    last_sale: last('sale'),
    last_consumption: last('consumption'),
    last_waste: last('waste'),
    last_return: last('return'),
    created_at: stamp,
  })
}

/** The same where the product is changed as a whole: in its editor, or because another computer did so. */
export function noteUnit(before: Fields, changed: Fields, stamp: string): void {
  const now = { ...before, ...changed }
  if (isOpened(before, now)) noteOpened(idOf(before.id), packageFactor(now), textOf(now.unit), stamp)
  else if (isOpened(now, before)) noteOpened(idOf(before.id), 1 / packageFactor(before), textOf(now.unit), stamp)
}

const isOpened = (packed: Fields, loose: Fields): boolean =>
  sellsByPackage(loose) &&
  countedInPackages(packed, {
    sourceUnit: '',
    salePackageUnit: textOf(loose.sale_package_unit),
    unit: textOf(loose.unit),
  })

/** How many of today's units one of those is in which a line moved its goods. */
export const unitsNow = (productId: number, mover: Mover, lineId: number): number =>
  statement<{ factor: number }>(
    state.db,
    `SELECT factor FROM ${openedProducts.name} WHERE product_id = ? AND last_${mover} >= ?`,
  )
    .all(productId, lineId)
    .reduce((all, { factor }) => all * factor, 1)

/**
 * Beside a line's own movement: as many bottles as there were boxes have just moved back, and these are the others. They
 * travel by themselves, because the other computers hear only of the boxes.
 */
export function moveContents(
  { productId, by, mover, lineId }: { productId: number; by: number; mover: Mover; lineId: number },
  move: GoodsMove,
): GoodsMoved | undefined {
  const rest = roundTo(by * (unitsNow(productId, mover, lineId) - 1), 6)
  return rest
    ? moveGoods(productId, rest, { ...move, reason: `${move.reason} • embalagens abertas desde então` })
    : undefined
}
