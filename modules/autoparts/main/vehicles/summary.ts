/*
 * Counts what the vehicle catalogs hold: makes and years to choose from, and the figures of the
 * shop's progress. Both functions read the chosen catalog types from the preferences and hand them
 * as JSON to one shared condition, so facets and totals speak of the same active vehicles.
 */
import type { Fields } from '../../../../common/fields'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import { goodsFigures } from '../management/views/goods'
import { allowedCatalogTypes, catalogStates, readCatalogPreferences } from './preferences'

export type CatalogMake = { vehicle_type: string; make: string; model_count: number; vehicle_count: number }

const ofCatalogs = 'active = 1 AND vehicle_type IN (SELECT value FROM json_each(@types))'
const chosenTypes = () => ({ types: JSON.stringify(allowedCatalogTypes()) })

/** The makes and years of the catalogs, to choose from. */
export function catalogFacets(): { makes: CatalogMake[]; years: number[] } {
  const values = chosenTypes()
  // The inner query makes one row per model, so the outer one counts models and adds up their
  // vehicles: a make with three rows of one model and two of another gives model_count 2 and
  // vehicle_count 5. Year 0 is left out of the years, as it stands for no first year.
  return {
    makes: statement<CatalogMake>(
      state.db,
      `SELECT vehicle_type, make, count(*) AS model_count, sum(vehicles) AS vehicle_count FROM (
         SELECT vehicle_type, make, count(*) AS vehicles FROM autoparts_vehicles
         WHERE ${ofCatalogs} GROUP BY vehicle_type, make, model
       ) GROUP BY vehicle_type, make ORDER BY make, vehicle_type`,
    ).all(values),
    years: statement<number>(
      state.db,
      `SELECT DISTINCT year_start FROM autoparts_vehicles WHERE ${ofCatalogs} AND year_start > 0 ORDER BY year_start DESC`,
    )
      .pluck()
      .all(values) as number[],
  }
}

/** How far the shop's catalog has come. */
export function catalogSummary(_: Fields = {}) {
  const values = chosenTypes()
  const vehicles = statement<number>(state.db, `SELECT count(*) FROM autoparts_vehicles WHERE ${ofCatalogs}`)
    .pluck()
    .get(values) as number
  // Grouped by part first: one part that fits three vehicles adds 1 to linked_products and 3 to
  // fitments. Without any group the sum is null, which COALESCE turns into 0.
  const linked = statement<{ linked_products: number; fitments: number }>(
    state.db,
    // Few vehicles are not listed, and the index has the parts in their order: both are quicker this way round.
    `SELECT count(*) AS linked_products, COALESCE(sum(cars), 0) AS fitments FROM (
       SELECT count(*) AS cars FROM autoparts_product_fitments
       WHERE vehicle_id NOT IN (SELECT id FROM autoparts_vehicles WHERE NOT (${ofCatalogs}))
       GROUP BY product_id
     )`,
  ).get(values)!
  const { products, low_stock, unlinked_products } = goodsFigures()
  return {
    vehicles,
    ...linked,
    ...{ products, low_stock, unlinked_products },
    sync: catalogStates(allowedCatalogTypes()),
    preferences: readCatalogPreferences(),
  }
}
