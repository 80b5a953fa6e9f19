import type {
  CreditDisposition,
  GoodsDestination,
  InventoryOrigin,
  ReturnDestination,
  ReturnReason,
  ReturnType,
} from '../../../common/selling/returns'
import type { ReturnFinancialReceipt } from '../money/types'
import type { ProductReturn, ProductReturnItem } from '../records'

export type ReturnLineRequest = {
  productId?: number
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
