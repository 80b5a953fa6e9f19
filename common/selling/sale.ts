import type { PriceQuote533, PriceScheduleBundle } from '../pricing/schedule'
import type { SoldLine } from './agreement'

/**
 * One line of a cart. It carries the whole product as the catalog gave it; what the till itself reads or writes is named
 * here. Whoever needs another column of the product reads the line as `Fields`.
 */
export type CartLine = {
  id: number | string
  product_id?: number
  cloud_sync_key?: string
  line_key: string
  name: string
  sku?: string
  barcode?: string
  scale_code?: string
  addedAt?: string
  /** Stands for no product of the catalog. */
  synthetic?: boolean
  catalog_repair_pending?: boolean
  quantity: number
  price: number
  unit_price?: number
  effective_price?: number
  standard_unit_price?: number
  regular_price?: number
  original_price?: number
  product_type?: string
  fiscal_item_type?: string
  unit?: string
  stock?: number
  cost?: number
  notes?: string
  image_path?: string
  manual_price_override?: boolean | 0 | 1
  priceOverride?: boolean | 0 | 1
  manual_price_original?: number
  manual_price_by?: number | null
  quantity_price_applied?: 0 | 1
  pos_surcharge_enabled?: 0 | 1
  pos_surcharge_percent?: number
  product_surcharge_applied?: boolean
  product_surcharge_percent?: number
  surcharge_base_unit_price?: number
  table_item_id?: number
  table_added_at?: string
  table_owner_id?: string
  /** How much of it the kitchen has on paper. */
  kitchen_quantity?: number
  selected_variant?: Record<string, unknown> | null
  variant_id?: number | null
  selected_variant_id?: number | null
  variant_cloud_sync_key?: string
  variant_name?: string
  variant_sku?: string
  variant_barcode?: string
  fashion_pricing_mode?: 'cash' | 'credit'
  fashion_cash_price?: number
  fashion_cash_quantity_applied?: 0 | 1
  pricing_cash_base533?: number
  pricing_snapshot533?: PriceQuote533 | null
  pricing_base533?: { price: number; unit_price: number; effective_price: number; standard_unit_price: number } | null
  pricing_schedule_percent533?: number
  price_schedule_context533?: PriceScheduleBundle
  fraction_mode?: 'unit' | 'package' | 'preset' | 'variant'
  fraction_preset_id?: string
  fraction_preset_label?: string
  fraction_preset_code?: string
  fraction_preset_barcode?: string
  fraction_sale_enabled?: 0 | 1
  /** Units of the product's stock in one of these. */
  stock_multiplier?: number
  scale_label?: boolean
  scale_barcode?: string
  scale_embedded_total?: number
  scale_embedded_weight?: number
  scale_product_code?: string
  returnable_enabled?: 0 | 1
  return_product?: Record<string, unknown> | null
  return_product_id?: number | null
  return_quantity?: number
  return_product_name?: string
  returnable_charge?: 0 | 1
  returnable_source_line_key?: string
  returnable_source_product_id?: number
  returnable_source_product_name?: string
  returnable_source_table_item_id?: number
  quote_item_id?: number | string
  technical_order_item_id?: number
  online_order_item_id?: number
}

export type DocumentType = 'non_fiscal' | 'nfce' | 'nfe'
export type FulfillmentType = 'in_store' | 'takeaway' | 'pickup' | 'delivery' | 'table'
export type SurchargeCategory = 'freight' | 'packaging' | 'service' | 'other'

/** The customer of a sale as the checkout edits it. */
export type CheckoutCustomer = {
  id?: number | string | null
  name: string
  document?: string
  phone?: string
  email?: string
  zipCode?: string
  address?: string
  number?: string
  complement?: string
  neighborhood?: string
  city?: string
  cityCode?: string
  state?: string
  reference?: string
  floor?: string
  stateRegistration?: string
  taxpayerIndicator?: number | string
  bookletPaymentInstructions?: string
  /** How the last delivery was agreed: a way of paying by its code, cash to give change for, a word to the driver. */
  deliveryMethod524?: string
  deliveryChangeFor524?: number
  deliveryNotes524?: string
  save?: boolean
  /** Somebody who is registered, with something about them that was changed here. */
  dirty?: boolean
  /** The fields that were written at the till since this customer was chosen. */
  typed?: readonly string[]
}

/** The document that a tab was loaded from. */
export type CheckoutSource = {
  type: string
  id: number | string
  label?: string
  total?: number
}

/** The terms of a sale on store credit, as the credit dialog asks for them. */
export type CreditTerms = {
  /** Of whoever lets the customer take the goods; never stored. */
  adminPin?: string
  installments?: number
  /** Until the first installment, and from one to the next. */
  dueDays?: number
  firstDueDate?: string
  installmentDueDates?: string[]
  interestPercent?: number
  interestMode?: 'monthly' | 'total'
  whatsapp?: string
  note?: string
  /** The paper that the customer signs. */
  printAgreement?: boolean
  generateBooklet?: boolean
  boletoStandalone?: boolean
  bookletProvider?: string
  bookletChargeType?: string
  bookletIntervalDays?: number
  bookletSendWhatsapp?: boolean
  bookletInstructions?: string
  confirmed?: boolean
}

/** One way in which a part of a sale is paid. */
export type SalePayment = {
  methodId?: number
  methodCode?: string
  methodKind?: string
  amount: number
  receivedAmount?: number
  installments?: number
  externalPaymentId?: string | null
  creditAuthorizationToken?: string
  provider?: string | null
  status?: 'approved'
}

/** A tab at the moment at which it is charged; also what a parked charge is finished from. */
export type SaleCheckoutSnapshot = {
  tabId: string
  tabNumber: number
  tabLabel: string
  cart: CartLine[]
  discount: number
  returnableDepositMode: '' | 'paid' | 'unpaid'
  manualDiscount: number
  discountAuthorizationToken: string
  surchargeMode: 'percent' | 'fixed'
  surchargeValue: number
  surchargePercent: number
  surchargeAmount: number
  surchargeCategory: SurchargeCategory
  surchargeLabel: string
  customer: CheckoutCustomer
  documentType: DocumentType
  creditFiscalChoice492: null | 'now' | 'paid' | 'later'
  fiscalChoiceConfirmed: boolean
  fiscalRequired: boolean
  cpfRequested: boolean
  vendorId: number | string
  fulfillmentType: FulfillmentType
  collectionMode: 'now' | 'later' | 'scheduled'
  deliveryCheckout524: Record<string, unknown> | null
  deliveryDriverId: number | string
  operationTableId: string
  operationTableName: string
  tablePartialPaid: number
  tableServerTotal: number | null
  kitchenSent: boolean
  preparationAfterPayment: boolean
  preparationTicketId: number | null
  checkoutSource: CheckoutSource | null
  printAfterSale?: boolean
  requestId: string
  createdAt: string
}

/** What "sales:create" receives. All amounts are claims of the screen: the sale is priced again from the catalog. */
export type SalePayload = {
  checkoutDiagnostics?: boolean
  displayedCheckoutTotal?: number
  requestId?: string
  /** The seal of a `SaleAgreement`: lines, prices and total are those that were agreed. */
  agreement?: string
  /** Whoever sells without a cart may name a size as `variantId`. */
  items: (Partial<CartLine> & { variantId?: number })[]
  returnableDepositMode?: 'paid' | 'unpaid'
  discount?: number
  manualDiscount?: number
  discountAuthorizationToken?: string
  petshopPlanCreditDiscount?: number
  surchargeMode?: 'percent' | 'fixed'
  surchargeValue?: number
  surchargePercent?: number
  surchargeAmount?: number
  surchargeCategory?: string
  surchargeLabel?: string
  payments: SalePayment[]
  operatorId?: number
  customerId?: number | null
  customerName?: string
  customerDocument?: string
  customerPhone?: string
  customerEmail?: string
  customerAddress?: string
  customerNumber?: string
  customerComplement?: string
  customerNeighborhood?: string
  customerCity?: string
  customerCityCode?: string
  customerState?: string
  customerZipCode?: string
  customerStateRegistration?: string
  customerTaxpayerIndicator?: number
  saveCustomer?: boolean
  updateCustomer?: boolean
  includeCustomerDocument?: boolean
  saleChannel?: string
  fulfillmentType?: FulfillmentType
  deliveryCheckout524?: Record<string, unknown> | null
  onlineOrderId?: string
  quoteId?: number | null
  technicalOrderId?: number | null
  vendorId?: number | 'none' | '' | null
  tableId?: string | number | null
  applyTablePartials?: boolean
  tablePartialPaid?: number
  creditTerms?: CreditTerms | null
  fiscalRequired?: boolean
  requestedDocumentType?: DocumentType
  creditFiscalChoice492?: 'now' | 'paid' | 'later'
  fiscalAfterPaymentDocumentType497?: DocumentType
  restaurantMode?: boolean
  preparationAfterPayment?: boolean
  preparationTicketId?: number | null
  kitchenSent?: boolean
  vehicleContext?: Record<string, unknown> | null
  petshopContext?: Record<string, unknown> | null
  printAfterSale?: boolean
}

export type StockUpdate = { id: number; stock: number; stock_in_use: number; updated_at: string }

/** The stored sale (every column of its row) and what the screen does next. */
export type SaleResult = {
  id: number
  number: string
  total: number
  stockUpdates: StockUpdate[]
  fiscalRequired: boolean
  requestedDocumentType: DocumentType
  /** Asked for while the cloud was out of reach: the document waits in the queue. */
  fiscalQueuedOffline: boolean
  fiscalPending: boolean
  printAfterSale: boolean
  receiptPrintHandled?: true
  receiptPrintJob?: Record<string, unknown> | null
  creditSaleId: number | null
  whatsappAutomationScheduled: boolean
  quoteId: number | null
  technicalOrderId: number | null
  petshopFiscal: Record<string, unknown> | null
  /** Somebody else has paid the same meanwhile: what has to be given back, in words for the operator. */
  paidTwice?: string
  /** What stays in the drawer: a table's bill may have become less since the screen asked for it. */
  cash?: number
  /** The request id had already made this sale. */
  idempotentReplay?: true
  /** What that earlier sale holds; only with `idempotentReplay`. */
  soldLines?: SoldLine[]
}

/** Why the payments do not cover a sale, in figures that the operator can compare with the screen. */
export type CheckoutFailure = {
  total: number
  balance: number
  paid: number
  partial: number
  remaining: number
  subtotal: number
  discount: number
  surcharge: number
  displayedTotal: number
  reason: string
  /** The screen showed another total than the sale has. */
  changed: boolean
}

export type CheckoutRefusal = { checkoutFailure: { message: string; code: string; details: CheckoutFailure } }

/** The cart is not sold: it waits already, as an order to be brought to the customer. */
export type WaitsAsOrder = { waitsAsOrder: { message: string; orderId: number } }
