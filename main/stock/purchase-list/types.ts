import type { products, productVariants } from '../../database/schema/catalog'
import type { purchaseListItems } from '../../database/schema/stock'
import type { RowOf } from '../../database/schema/table'
import type { StockEntryReceipt } from '../entry/types'
import type { ReceivedLot } from '../lots/receive'

type Product = RowOf<typeof products>

/** A size or colour that can be bought. */
export type PurchaseSize = Pick<
  RowOf<typeof productVariants>,
  'id' | 'product_id' | 'name' | 'stock' | 'min_stock' | 'cost'
>

type OfProduct = Pick<
  Product,
  | 'cloud_sync_key'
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
    variants: PurchaseSize[]
    variant_name: string
    requires_variant: boolean
    shared_stock: boolean
    supplier_name: string | null
    supplier_phone: string | null
    /** Whose part of the list it is: the item's supplier, else its product's. */
    buys_from: number | null
    pending_quantity: number
    new_stock: number
    estimated_cost: number
    stock_threshold: number
    replenishment_target: number
  }

/** One supplier's part of the list. */
export type PurchaseListGroup = {
  supplier_id: number | null
  supplier_name: string
  supplier_phone: string
  items: PurchaseListRow[]
  estimated_cost: number
}

/** What the list comes to. */
export type PurchaseFigures = {
  totalItems: number
  recommendedItems: number
  manualItems: number
  outOfStockItems: number
  withoutSupplierItems: number
  supplierCount: number
  totalUnits: number
  estimatedCost: number
  generatedAt: string
}

export type PurchaseListData = Omit<PurchaseFigures, 'supplierCount'> & {
  rows: PurchaseListRow[]
  groups: PurchaseListGroup[]
  totalsByUnit: Record<string, number>
}

export type PurchaseListOptions = {
  product: Product
  variants: PurchaseSize[]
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
