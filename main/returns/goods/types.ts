import type {
  CreditDisposition,
  GoodsDestination,
  InventoryOrigin,
  ReturnDestination,
  ReturnReason,
  ReturnType,
} from '../../../common/selling/returns'
import type { ListedReturnable } from '../containers/list'
import type { ReturnableSaleLine, ReturnedSale, ReturnFinancialReceipt } from '../money/types'
import type { ProductReturn, ProductReturnItem } from '../records'

export type ReturnLineRequest = {
  productId?: number | null
  variantId?: number | null
  quantity: number
  destination?: ReturnDestination
  inventoryOrigin?: InventoryOrigin
  /** The containers that the line brings back. */
  returnableId?: number | null
  reasonCode?: ReturnReason
  conditionCode?: string
  saleItemId?: number
}

export type ReturnRequest = {
  items: readonly ReturnLineRequest[]
  pin?: string
  /** One for each opened form: what arrives again under it is the same return. */
  localUuid?: string
  syncUuid?: string
  returnType?: ReturnType
  customerId?: number | null
  saleId?: number | null
  reasonCode?: ReturnReason
  notes?: string
  inventoryOrigin?: InventoryOrigin
  /** Money comes back too, as `quoteHash` says. */
  financialReturn?: boolean
  quoteHash?: string
  creditDisposition?: CreditDisposition
  refundAdminPin?: string
  refundConfirmed?: boolean
  refundReference?: string
}

export type ReturnCancellation = {
  returnId: number
  reason: string
  pin?: string
  refundAdminPin?: string
  refundReversalConfirmed?: boolean
}

export type ReturnedGoods = Omit<ProductReturnItem, 'destination' | 'inventory_origin'> & {
  destination: GoodsDestination
  inventory_origin: InventoryOrigin
  returnable_sync_uuid: string | null
  source_product_name: string | null
  quantity_expected: number | null
  quantity_returned: number | null
  returnable_status: string | null
  variant_sku: string | null
  variant_barcode: string | null
  item_key: string
  obligation_id: string
  catalog_key: string
  /** By which another computer finds its own size. */
  variant_key: string
  disposition: GoodsDestination | 'internal_adjustment'
  stockDelta: number
  inventoryOrigin: InventoryOrigin
}

/** A service for which only money came back. */
export type ReturnedService = {
  item_sync_uuid: string
  product_name: string
  quantity: number
  unit: string
  destination: 'financial_only'
  inventory_origin: 'customer'
  disposition: 'internal_adjustment'
  stock_delta: 0
  unit_cost: 0
  loss_amount: 0
}

/** The one form in which a return leaves the main process. */
export type ReturnDetail = ProductReturn & {
  sale_number: string | null
  items: (ReturnedGoods | ReturnedService)[]
  financial: ReturnFinancialReceipt | null
  fiscalNotice: string
}

export type ReturnAnswer = {
  ok: true
  detail: ReturnDetail
  return: ReturnDetail
  /** It was done before; nothing was written. */
  idempotent: boolean
}

export type RecordedReturn = ReturnAnswer & { fiscalNotice: string }

/** Containers that come back by themselves, from the list of what is still owed. */
export type QuickReturn = { returnableId: number; quantity: number; localUuid?: string; notes?: string; pin?: string }

/** The container's product was deleted: nothing came back into stock, and nobody waits for it any more. */
export type ClosedOrphan = {
  ok: true
  orphanClosed: true
  closed: true
  returnableId: number
  quantity: number
  stockDelta: 0
  refundAmount: 0
}

export type QuickReturnAnswer = ClosedOrphan | (RecordedReturn & { orphanClosed?: undefined })

export type QuarantineResolution = { itemId: number; resolution: 'restock' | 'loss'; notes?: string; pin?: string }

export type ReturnFilter = {
  customerId?: number | null
  saleId?: number | null
  status?: string
  search?: string
  /** Days as "2026-01-31". */
  dateFrom?: string
  dateTo?: string
  limit?: number
}

export type ListedReturn = ProductReturn & {
  sale_number: string | null
  item_count: number
  /** Null where only money came back. */
  product_names: string | null
  financial: ReturnFinancialReceipt | null
}

export type ReturnDashboard = {
  businessDate: string
  pendingCount: number
  pendingQuantity: number
  returnedTodayCount: number
  returnedTodayQuantity: number
  lossTodayCost: number
  lossTodayQuantity: number
  quarantineCount: number
  quarantineQuantity: number
  outboxPending: number
  /** What the filter leaves of the containers that are still owed, and of the returns. The figures above know no filter. */
  pending: ListedReturnable[]
  history: (ListedReturn & { items: ProductReturnItem[] })[]
}

/** What can still come back of a sale. */
export type SaleToReturn = {
  sale: ReturnedSale
  items: (Pick<
    ReturnableSaleLine,
    | 'id'
    | 'product_id'
    | 'variant_id'
    | 'description'
    | 'quantity'
    | 'lineCents'
    | 'remaining'
    | 'financialOnly'
    | 'returnableId'
  > & {
    /** Why it cannot come back at all; empty where it can. */
    refusal: string
  })[]
}
