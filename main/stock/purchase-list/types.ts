import type { VariantRow } from '../../catalog/product-rows'
import type { products } from '../../database/schema/catalog'
import type { purchaseListItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import type { StockEntryReceipt } from '../entry/types'
import type { ReceivedLot } from '../lots/receive'

type Product = RowOf<typeof products>

type OfProduct = Pick<
  Product,
  | 'barcode'
  | 'sku'
  | 'min_stock'
  | 'max_stock'
  | 'cost'
  | 'price'
  | 'product_type'
  | 'lot_control'
  | 'expiry_tracking'
  | 'fraction_sale_enabled'
>

/** Something to buy. `id` is the product's, `list_id` the item's. */
export type PurchaseListRow = RowOf<typeof purchaseListItems> &
  OfProduct & {
    list_id: number
    suggested_quantity: number
    product_name: string
    /** With the size behind it. */
    name: string
    unit: string
    stock: number
    fractional: boolean
    variants: VariantRow[]
    variant_name: string
    requires_variant: boolean
    shared_stock: boolean
    supplier_name: string | null
    supplier_phone: string | null
    pending_quantity: number
    new_stock: number
    estimated_cost: number
    stock_threshold: number
    replenishment_target: number
  }

export type PurchaseListGroup = {
  supplier_id: number | null
  supplier_name: string
  supplier_phone: string
  items: PurchaseListRow[]
  estimated_cost: number
}

export type PurchaseListData = {
  rows: PurchaseListRow[]
  groups: PurchaseListGroup[]
  totalItems: number
  recommendedItems: number
  manualItems: number
  outOfStockItems: number
  withoutSupplierItems: number
  totalUnits: number
  totalsByUnit: Record<string, number>
  estimatedCost: number
  generatedAt: string
}

export type PurchaseListOptions = {
  product: Product
  variants: VariantRow[]
  unit: string
  fractional: boolean
  sharedStock: boolean
}

export type PurchaseListLot = ReceivedLot & {
  previousStock: number
  newStock: number
  unit: string
  variantId: number | null
}

export type PurchaseListReceipt = StockEntryReceipt<PurchaseListLot> & {
  batch: PurchaseListLot
  data: PurchaseListData | null
  /** The goods are in stock; only the fresh list failed. */
  refreshPending: boolean
}
