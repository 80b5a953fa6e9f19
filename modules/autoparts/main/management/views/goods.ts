import { isKit } from '../../../../../main/catalog/kits'
import { statement } from '../../../../../main/database/statements'
import { reportDb } from '../../../../../main/returns/report-db'
import type { GoodsFigures } from '../records'

/** Of `products p`: what the shop has in its catalog. */
export const inCatalog = "p.active = 1 AND COALESCE(p.deleted_at, '') = ''"
/** Services are neither bought nor linked to a car. */
export const isPart = "COALESCE(p.product_type, '') <> 'service'"
/** Looks into the index as it lies there: asked part by part it takes six times as long. */
export const hasNoVehicle = 'p.id NOT IN (SELECT product_id FROM autoparts_product_fitments)'

/** Of what has run low the shop buys more. A kit has no stock but that of its parts, and would always be low. */
export const isLow = `${isPart} AND p.stock <= p.min_stock AND NOT ${isKit('p.id')}`

const sum = (name: string, condition: string) => `COALESCE(SUM(${condition}), 0) AS ${name}`

/** One answer for every screen that says how many parts run low or wait for their vehicles. */
export const goodsFigures = (): GoodsFigures =>
  statement<GoodsFigures>(
    reportDb(),
    `SELECT COUNT(*) AS products, ${sum('services', `NOT ${isPart}`)}, ${sum('negative_stock', 'p.stock < 0')},
       ${sum('low_stock', isLow)},
       ${sum('unlinked_products', `${isPart} AND ${hasNoVehicle}`)},
       ${sum('inventory_cost', 'MAX(p.stock, 0) * p.cost')},
       ${sum('inventory_sale_value', 'MAX(p.stock, 0) * p.price')}
     FROM products p WHERE ${inCatalog}`,
  ).get()!
