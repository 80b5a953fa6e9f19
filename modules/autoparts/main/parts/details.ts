/*
 * Gathers one part's record, its vehicles, related parts, shelves and suppliers into a single
 * answer. The id is cleaned once, the product is looked up first, and the four lists are then read
 * with that same id as their only bound value.
 */
import { idOf } from '../../../../common/fields'
import { productById } from '../../../../main/catalog/product-rows'
import type { supplierProducts } from '../../../../main/database/schema/stock'
import type { RowOf } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { state } from '../../../../main/frame/state'
import type { FitmentRow, LocationRow, ProductRow, RelationRow, VehicleRow } from '../records'

/**
 * The fitment's own columns beside those of its vehicle that a list needs to name it.
 */
export type PartFitment = FitmentRow &
  Pick<VehicleRow, 'vehicle_type' | 'make' | 'model' | 'version' | 'year_start' | 'year_end'>

/** A relation with what a list shows of the other part. */
export type PartRelation = RelationRow & {
  /**
   * These come from the other part's record at the time of reading, so price and stock are its
   * present ones. The names must match the aliases in the SQL below.
   */
  related_name: string
  related_brand: string
  related_part_number: string
  related_oem_code: string
  related_price: number
  related_stock: number
}

export type PartDetails = {
  product: ProductRow
  fitments: PartFitment[]
  relations: PartRelation[]
  locations: LocationRow[]
  /**
   * One row for each active offer, with the supplier's name joined in.
   */
  suppliers: (RowOf<typeof supplierProducts> & { supplier_name: string })[]
}

/** A part with all that the shop knows of it. */
export function partDetails({ productId }: { productId: number }): PartDetails {
  const id = idOf(productId)
  const product = productById(id)
  // Stops before any list is read, so an unknown part gives an error and not a set of empty lists.
  if (!product) throw new Error('Produto não encontrado.')
  // Row types are inferred from the fields of `PartDetails`; nothing compares them with the SQL,
  // so change both together. Relations are read in one direction only, from this part to others,
  // and fitments of inactive vehicles are left out.
  const all = <Row>(sql: string) => statement<Row>(state.db, sql).all(id)
  return {
    product,
    fitments: all(
      `SELECT f.*, v.vehicle_type, v.make, v.model, v.version, v.year_start, v.year_end
       FROM autoparts_product_fitments f JOIN autoparts_vehicles v ON v.id = f.vehicle_id
       WHERE f.product_id = ? AND v.active = 1 ORDER BY v.make, v.model, v.year_start`,
    ),
    relations: all(
      `SELECT r.*, p.name AS related_name, p.brand AS related_brand, p.part_number AS related_part_number,
         p.oem_code AS related_oem_code, p.price AS related_price, p.stock AS related_stock
       FROM autoparts_product_relations r JOIN products p ON p.id = r.related_product_id
       WHERE r.product_id = ? AND r.active = 1 ORDER BY r.relation_type, p.natural_sort_key`,
    ),
    locations: all(
      `SELECT * FROM autoparts_stock_locations WHERE product_id = ? AND active = 1
       ORDER BY store_name, warehouse, aisle, shelf, bin_location`,
    ),
    suppliers: all(
      `SELECT sp.*, s.name AS supplier_name FROM supplier_products sp JOIN suppliers s ON s.id = sp.supplier_id
       WHERE sp.product_id = ? AND sp.active = 1 ORDER BY pdv_fold(s.name)`,
    ),
  }
}
