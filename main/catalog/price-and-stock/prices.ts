import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { sumUpSizes } from './sizes'

/** An amount, a change by so many percent, or a margin of so many percent on the cost. */
export type NewPrice = number | { percent: number } | { margin: number }

/**
 * Sets the price or cost of products, each from its own figures, and with it those of their sizes and loose units: the
 * till would go on with the old ones. Boxes and portions are priced apart and stay.
 */
export function setPrices(
  productIds: readonly number[],
  { price, cost }: { price?: NewPrice | undefined; cost?: number | undefined },
): void {
  if (price === undefined && cost === undefined) return
  const values = {
    ids: JSON.stringify(productIds),
    ...(typeof price === 'object' ? price : { price }),
    cost,
  }
  const newCost = (old: string) => (cost === undefined ? old : '@cost')
  const newPrice = (old: string, oldCost: string) => {
    if (price === undefined) return old
    if (typeof price === 'number') return '@price'
    if ('percent' in price) return `ROUND(${old} * (1 + @percent / 100), 2)`
    // Without a cost there is nothing to add a margin to.
    return `CASE WHEN ${oldCost} > 0 THEN ROUND(${oldCost} * (1 + @margin / 100), 2) ELSE ${old} END`
  }
  const { db } = state
  // A size without a price or cost has its product's, today and after this.
  const sizeCost = 'CASE WHEN size.cost > 0 THEN size.cost ELSE products.cost END'
  statement(
    db,
    `UPDATE product_variants AS size SET
       price = CASE WHEN size.price > 0 THEN ${newPrice('size.price', `(${sizeCost})`)} ELSE size.price END,
       cost = CASE WHEN size.cost > 0 THEN ${newCost('size.cost')} ELSE size.cost END
     FROM products WHERE products.id = size.product_id AND products.id IN (SELECT value FROM json_each(@ids))
       AND products.fraction_sale_enabled <> 1`,
  ).run(values)
  const ownPrice = newPrice('price', 'cost')
  statement(
    db,
    `UPDATE products SET price = ${ownPrice}, cost = ${newCost('cost')},
       sale_unit_price = CASE fraction_sale_enabled WHEN 1 THEN ${ownPrice} ELSE sale_unit_price END
     WHERE id IN (SELECT value FROM json_each(@ids))`,
  ).run(values)
  sumUpSizes(productIds)
}
