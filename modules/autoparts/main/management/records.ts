import type { Page } from '../../../../main/frame/paging'
import type { CountRow } from '../workshop/shelves/counts'

/** The shop's goods in figures. Services count as goods, but nobody buys more of them or links them to a car. */
export type GoodsFigures = {
  products: number
  services: number
  negative_stock: number
  low_stock: number
  unlinked_products: number
  inventory_cost: number
  inventory_sale_value: number
}

export type StockRow = {
  id: number
  name: string
  brand: string
  part_number: string
  oem_code: string
  cost: number
  price: number
  stock: number
  min_stock: number
  margin_percent: number
  application_count: number
  suggested_quantity: number
}
export type VehicleSalesRow = {
  vehicle_type: string
  make: string
  model: string
  /** 0 for a vehicle without a year. */
  year: number
  sales_count: number
  units: number
  revenue: number
}
export type MakeRow = { vehicle_type: string; make: string; models: number; products: number; fitments: number }
export type UnlinkedRow = Pick<StockRow, 'id' | 'name' | 'brand' | 'part_number' | 'oem_code' | 'stock' | 'price'>
export type AbcRow = Pick<StockRow, 'id' | 'name' | 'brand' | 'part_number' | 'cost' | 'price' | 'stock'> & {
  category: string
  units: number
  revenue: number
  profit: number
  /** Empty for what was never sold. */
  last_sale_at: string
}
export type WorkshopRow = {
  status: string
  count: number
  total: number
  estimated_minutes: number
  actual_minutes: number
}
export type WarrantyStatusRow = { status: string; count: number; quantity: number }
export type FleetRow = {
  vehicle_type: string
  make: string
  model: string
  vehicles: number
  customers: number
  /** Parts that fit any vehicle of the make. */
  coverage_products: number
}
export type StorePlaceRow = {
  store_name: string
  warehouse: string
  products: number
  stock: number
  reserved_stock: number
  low_stock: number
}
export type SupplierPriceRow = {
  product_id: number
  product_name: string
  part_number: string
  oem_code: string
  current_cost: number
  supplier_id: number
  supplier_name: string
  supplier_code: string
  unit_cost: number
  min_order_quantity: number
  last_purchase_at: string | null
  cost_difference_percent: number
}
export type PurchasesRow = {
  supplier_id: number | null
  supplier_name: string
  purchase_count: number
  item_count: number
  units: number
  items_total: number
  purchase_total: number
  last_entry_date: string
}
export type RelationFigures = { relation_type: string; count: number; products: number }

/** What each view of the shop's figures has in a row. */
export type ViewRows = {
  stock: StockRow
  vehicles: VehicleSalesRow
  makes: MakeRow
  unlinked: UnlinkedRow
  abc: AbcRow
  workshop: WorkshopRow
  warranties: WarrantyStatusRow
  customerVehicles: FleetRow
  locations: StorePlaceRow
  supplierPrices: SupplierPriceRow
  purchases: PurchasesRow
  inventory: CountRow
}
export type ViewName = keyof ViewRows

/** How far the figures of sales reach: the lines that other registers sold are not among them. */
type Reach = { dataScopeLabel: string }

export type ViewSummary = Reach & { summary: GoodsFigures; counts: Record<ViewName, number> }

export type ViewPage<Name extends ViewName = ViewName> = { [View in Name]: Page<ViewRows[View]> & { view: View } }[Name]

/** All lists at once, each as long as a report can show it. */
export type PartsReports = Reach & {
  products: StockRow[]
  sales: VehicleSalesRow[]
  summary: GoodsFigures
  makes: MakeRow[]
  unlinked: UnlinkedRow[]
  abc: AbcRow[]
  workOrders: WorkshopRow[]
  warranties: WarrantyStatusRow[]
  relations: RelationFigures[]
  customerVehicles: FleetRow[]
  stockLocations: StorePlaceRow[]
  supplierPrices: SupplierPriceRow[]
  purchases: PurchasesRow[]
  inventoryCounts: CountRow[]
}
