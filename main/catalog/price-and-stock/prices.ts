import { soundAmount } from '../../../common/money'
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
    // 5.35 and 50 % are 8.0249999 here, and 8.03 for everybody else.
    const added = (to: string, percent: string) => `ROUND(${to} * (1 + ${percent} / 100) + 0.000000001, 2)`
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
  set(
    `UPDATE products SET price = ${newPrice('price', 'cost')}, cost = ${newCost('cost')},
       sale_unit_price = CASE fraction_sale_enabled WHEN 1 THEN ${newPrice('sale_unit_price', 'cost')} ELSE sale_unit_price END
     WHERE id IN (SELECT value FROM json_each(@ids))`,
  )
  sumUpSizes(productIds)
}
