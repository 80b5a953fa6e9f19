import { earnedMargin, packagePriceAfter } from '../../../common/catalog/prices'
import { soundAmount } from '../../../common/money'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ProductRow } from '../product-rows'
import { differs, sumUpSizes } from './sizes'

/** An amount, a change by so many percent, or a margin of so many percent on the cost. */
export type NewPrice = number | { percent: number } | { margin: number }

/** A product that was edited as a whole: as it was sold before, and what somebody wants for its box. */
export type Edited = { before: ProductRow; box: number | undefined }

/** A cent more on a millilitre may be a fifth of the bottle, whose price follows from it. */
const places = `CASE WHEN products.fraction_sale_enabled = 1 AND products.package_unit IN ('G', 'ML', 'CM', 'MM')
  THEN 6 ELSE 2 END`

/**
 * Sets the price or cost of products, each from its own figures, and all that follows from it: their sizes, loose units,
 * boxes and margins would go on with the old ones. Portions, and boxes with a price of their own, are priced apart and stay.
 */
export function setPrices(
  productIds: readonly number[],
  { price, cost }: { price?: NewPrice | undefined; cost?: number | undefined },
  edited?: Edited,
): void {
  if (price === undefined && cost === undefined) {
    if (edited) takeFollowersAlong(JSON.stringify(productIds), true, edited)
    return
  }
  const values = {
    ids: JSON.stringify(productIds),
    ...(typeof price === 'object' ? price : { price }),
    cost,
  }
  const newCost = (old: string) => (cost === undefined ? old : '@cost')
  const newPrice = (old: string, oldCost: string) => {
    if (price === undefined) return old
    if (typeof price === 'number') return '@price'
    // 5.35 and 50 % are 8.0249999 here, and 8.03 for everybody else.
    const added = (to: string, percent: string) => `ROUND(${to} * (1 + ${percent} / 100) + 0.000000001, ${places})`
    if ('percent' in price) return added(old, '@percent')
    // Without a cost there is nothing to add a margin to.
    return `CASE WHEN ${oldCost} > 0 THEN ${added(oldCost, '@margin')} ELSE ${old} END`
  }
  const { db } = state
  // A size without a price or cost has its product's, today and after this.
  const sizeCost = 'CASE WHEN size.cost > 0 THEN size.cost ELSE products.cost END'
  const set = (sql: string) => {
    for (const row of statement<{ price: number; cost: number }>(db, `${sql} RETURNING price, cost`).all(values)) {
      soundAmount(row.price)
      soundAmount(row.cost)
    }
  }
  set(
    `UPDATE product_variants AS size SET
       price = CASE WHEN size.price > 0 THEN ${newPrice('size.price', `(${sizeCost})`)} ELSE size.price END,
       cost = CASE WHEN size.cost > 0 THEN ${newCost('size.cost')} ELSE size.cost END
     FROM products WHERE products.id = size.product_id AND products.id IN (SELECT value FROM json_each(@ids))
       AND products.fraction_sale_enabled <> 1`,
  )
  // What is sold loose has its price under two names, and the till sells at this one.
  const sold = '(CASE WHEN fraction_sale_enabled = 1 AND sale_unit_price > 0 THEN sale_unit_price ELSE price END)'
  set(
    `UPDATE products SET price = ${newPrice(sold, 'cost')}, cost = ${newCost('cost')}
     WHERE id IN (SELECT value FROM json_each(@ids))`,
  )
  sumUpSizes(productIds)
  takeFollowersAlong(values.ids, typeof price === 'object' && 'margin' in price, edited)
}

/** Called when a price has moved, and its loose price still says what it was before; else `edited` does. */
function takeFollowersAlong(ids: string, keepsMargin: boolean, edited?: Edited): void {
  const { db } = state
  const moved = statement<ProductRow>(
    db,
    `SELECT id, price, cost, sale_unit_price, sale_package_price, margin_percent, package_quantity, fraction_sale_enabled,
       product_type, tax_rate, service_iss_rate, extra_costs_json, recipe_enabled, recipe_cost
     FROM products WHERE id IN (SELECT value FROM json_each(?))`,
  )
  const follow = statement(
    db,
    'UPDATE products SET sale_unit_price = @price, sale_package_price = @box, margin_percent = @margin WHERE id = @id',
  )
  for (const product of moved.all(ids)) {
    const { id, price, cost, sale_unit_price, sale_package_price, margin_percent } = product
    const now = { ...product, sale_unit_price: price }
    const box = soundAmount(edited?.box ?? packagePriceAfter(edited?.before ?? product, now))
    // Without one of the two there is none, and the one that was wanted stays.
    const margin = !keepsMargin && price > 0 && cost > 0 ? earnedMargin(product) : margin_percent
    if (differs(price, sale_unit_price) || differs(box, sale_package_price) || differs(margin, margin_percent))
      follow.run({ id, price, box, margin })
  }
}
