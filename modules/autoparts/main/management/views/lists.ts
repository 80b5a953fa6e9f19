import { hasNoVehicle, inCatalog, isLow, isPart } from './goods'

/** A long list: it is put in order by its numbers alone, and the rows of a page are read by them. */
export type ListView = {
  /** The number by which a row is known. */
  id: string
  from: string
  where: string
  columns: string
  /** In which a typed text may stand. */
  searched: readonly string[]
  order: string
}

/** What one needs to buy: down to the minimum nothing more is suggested. */
const suggested = `CASE WHEN ${isLow} THEN MAX(0, p.min_stock - p.stock) ELSE 0 END`

/** By name, as every list of goods: an index has them so. */
const byName = 'p.natural_sort_key, p.id'
const goods = { id: 'p.id', from: 'products p', order: byName }
const codes = ['p.name', 'p.brand', 'p.part_number', 'p.oem_code']

export const lists = {
  stock: {
    ...goods,
    where: inCatalog,
    columns: `p.id, p.name, p.brand, p.part_number, p.oem_code, p.cost, p.price, p.stock, p.min_stock, p.margin_percent,
      (SELECT COUNT(*) FROM autoparts_product_fitments f WHERE f.product_id = p.id) AS application_count,
      ${suggested} AS suggested_quantity`,
    searched: codes,
    order: `${suggested} DESC, ${byName}`,
  },
  /** Its order is that of what was sold. */
  abc: {
    ...goods,
    where: inCatalog,
    columns: 'p.id, p.name, p.brand, p.category, p.part_number, p.cost, p.price, p.stock',
    searched: ['p.name', 'p.brand', 'p.category', 'p.part_number'],
  },
  unlinked: {
    ...goods,
    where: `${inCatalog} AND ${isPart} AND ${hasNoVehicle}`,
    columns: 'p.id, p.name, p.brand, p.part_number, p.oem_code, p.stock, p.price',
    searched: codes,
  },
  supplierPrices: {
    id: 'offer.id',
    from: `supplier_products offer JOIN products p ON p.id = offer.product_id
      JOIN suppliers s ON s.id = offer.supplier_id`,
    where: `offer.active = 1 AND ${inCatalog}`,
    columns: `p.id AS product_id, p.name AS product_name, p.part_number, p.oem_code, p.cost AS current_cost,
      offer.supplier_id, s.name AS supplier_name, offer.supplier_code, offer.unit_cost, offer.min_order_quantity,
      offer.last_purchase_at,
      CASE WHEN p.cost > 0 THEN (offer.unit_cost - p.cost) / p.cost * 100 ELSE 0 END AS cost_difference_percent`,
    searched: ['p.name', 'p.part_number', 'p.oem_code', 's.name', 'offer.supplier_code'],
    order: 'p.natural_sort_key, offer.unit_cost, s.name, offer.id',
  },
  inventory: {
    id: 'c.id',
    from: `autoparts_inventory_counts c JOIN products p ON p.id = c.product_id
      LEFT JOIN autoparts_stock_locations l ON l.id = c.stock_location_id`,
    where: 'c.counted_at >= @from AND c.counted_at < @until',
    columns: 'c.*, p.name AS product_name, l.store_name, l.warehouse, l.aisle, l.shelf, l.bin_location',
    searched: ['p.name', 'l.store_name', 'l.warehouse', 'c.reason'],
    order: 'c.counted_at DESC, c.id DESC',
  },
} satisfies { [name: string]: ListView }
