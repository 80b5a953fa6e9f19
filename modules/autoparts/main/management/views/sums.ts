/*
 * Holds the SQL of the views that group many records into a few rows, and adds to customer
 * vehicles the number of parts on offer for their makes. Each entry is a grouped query with the
 * columns to search and the order, which the reader wraps in an outer SELECT. Counting parts by
 * make is shared: the list of makes uses it inside its SQL, and the coverage of customer vehicles
 * runs it by itself.
 */
import { statement } from '../../../../../main/database/statements'
import { reportDb } from '../../../../../main/returns/report-db'
import { fits } from '../../parts/fits'
import type { FleetRow, MakeRow } from '../records'
import { vehicleSales } from './sold'

/** A short list, each row of which sums up many records: it is read whole. */
export type SumView = {
  /**
   * Stands as a subquery, so `searched` and `order` name its output columns, not those of the
   * tables. A search therefore picks finished groups and leaves their sums untouched.
   */
  rows: string
  /** Columns in which a typed text may stand. */
  searched: readonly string[]
  order: string
}

const within = (column: string) => `${column} >= @from AND ${column} < @until`

const ofCatalogs = 'v.active = 1 AND v.vehicle_type IN (SELECT value FROM json_each(@types))'

/**
 * How many parts may be sold for the vehicles of each make. Few are forbidden: without these an index alone answers, in a
 * quarter of the time.
 */
const partsByMake = (vehicles: string) => `SELECT v.vehicle_type, v.make, COUNT(DISTINCT f.product_id) AS products,
    COUNT(*) AS fitments
  FROM autoparts_vehicles v CROSS JOIN autoparts_product_fitments f ON f.vehicle_id = v.id
  WHERE ${vehicles} AND f.id NOT IN (SELECT f.id FROM autoparts_product_fitments f WHERE NOT ${fits('f')})
  GROUP BY v.vehicle_type, v.make`

/**
 * The keys serve as view names. Customer vehicles, locations and makes ignore the period;
 * purchases compare calendar days, the workshop and warranties instants. Purchases are grouped
 * twice: first by purchase, so that one with three items adds its total once and not three times,
 * then by supplier, where those without a known supplier share one row. A make without parts stays
 * in its list with zeros, thanks to the LEFT JOIN.
 */
export const sums = {
  vehicles: {
    rows: vehicleSales,
    searched: ['make', 'model', 'year'],
    order: 'revenue DESC, make, model, year',
  },
  makes: {
    rows: `SELECT m.*, COALESCE(parts.products, 0) AS products, COALESCE(parts.fitments, 0) AS fitments
      FROM (SELECT v.vehicle_type, v.make, COUNT(DISTINCT v.model) AS models FROM autoparts_vehicles v
        WHERE ${ofCatalogs} GROUP BY v.vehicle_type, v.make) m
      LEFT JOIN (${partsByMake(ofCatalogs)}) parts ON parts.vehicle_type = m.vehicle_type AND parts.make = m.make`,
    searched: ['make', 'vehicle_type'],
    order: 'products DESC, make, vehicle_type',
  },
  workshop: {
    rows: `SELECT status, COUNT(*) AS count, ROUND(SUM(total), 2) AS total,
        SUM(estimated_minutes) AS estimated_minutes, SUM(actual_minutes) AS actual_minutes
      FROM autoparts_work_orders WHERE ${within('created_at')} GROUP BY status`,
    searched: ['status'],
    order: 'count DESC, status',
  },
  warranties: {
    rows: `SELECT status, COUNT(*) AS count, SUM(quantity) AS quantity
      FROM autoparts_warranties WHERE ${within('opened_at')} GROUP BY status`,
    searched: ['status'],
    order: 'count DESC, status',
  },
  customerVehicles: {
    rows: `SELECT vehicle_type, make, model, COUNT(*) AS vehicles, COUNT(DISTINCT customer_id) AS customers
      FROM autoparts_customer_vehicles WHERE active = 1 GROUP BY vehicle_type, make, model`,
    searched: ['make', 'model', 'vehicle_type'],
    order: 'vehicles DESC, make, model, vehicle_type',
  },
  locations: {
    rows: `SELECT store_name, warehouse, COUNT(DISTINCT product_id) AS products, SUM(stock) AS stock,
        SUM(reserved_stock) AS reserved_stock, SUM(stock <= min_stock) AS low_stock
      FROM autoparts_stock_locations WHERE active = 1 GROUP BY store_name, warehouse`,
    searched: ['store_name', 'warehouse'],
    order: 'store_name, warehouse',
  },
  purchases: {
    rows: `SELECT b.supplier_id, COALESCE(s.name, 'Sem fornecedor') AS supplier_name, COUNT(*) AS purchase_count,
        SUM(b.item_count) AS item_count, SUM(b.units) AS units, ROUND(SUM(b.items_total), 2) AS items_total,
        ROUND(SUM(b.total), 2) AS purchase_total, MAX(b.entry_date) AS last_entry_date
      FROM (SELECT p.supplier_id, p.total, p.entry_date, COUNT(i.id) AS item_count,
          COALESCE(SUM(i.quantity), 0) AS units, COALESCE(SUM(i.total), 0) AS items_total
        FROM purchases p LEFT JOIN purchase_items i ON i.purchase_id = p.id
        WHERE substr(p.entry_date, 1, 10) BETWEEN @start AND @end GROUP BY p.id) b
      LEFT JOIN suppliers s ON s.id = b.supplier_id GROUP BY s.id`,
    searched: ['supplier_name'],
    order: 'purchase_total DESC, supplier_name',
  },
} satisfies { [name: string]: SumView }

/**
 * Must build the same text as the SQL in `withCoverage`, type, one space, make; otherwise the
 * filter finds nothing.
 */
const makeOf = ({ vehicle_type, make }: Pick<FleetRow, 'vehicle_type' | 'make'>) => `${vehicle_type} ${make}`

/** How many parts the shop has for these vehicles' makes. */
export function withCoverage(fleet: readonly Omit<FleetRow, 'coverage_products'>[]): FleetRow[] {
  // The fleet has a row for each model, so its makes repeat and the Set asks for each once. Chosen
  // catalogs play no part here, unlike in the list of makes: a customer's car counts whatever its
  // type.
  const makes = statement<MakeRow>(
    reportDb(),
    partsByMake("v.active = 1 AND v.vehicle_type || ' ' || v.make IN (SELECT value FROM json_each(?))"),
  ).all(JSON.stringify([...new Set(fleet.map(makeOf))]))
  const parts = new Map(makes.map(make => [makeOf(make), make.products]))
  // A make for which no part was found gets 0.
  return fleet.map(row => ({ ...row, coverage_products: parts.get(makeOf(row)) ?? 0 }))
}
