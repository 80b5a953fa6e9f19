import type { PriceQuote533, PriceScheduleBundle } from '../pricing/schedule'
import type { SoldLine } from './agreement'

/**
 * One line of a cart. It carries the whole product as the catalog gave it, so the record is open; what the till itself
 * reads or writes is named here.
 */
export type CartLine = {
  [field: string]: unknown
  id: number | string
  line_key: string
  name: string
  quantity: number
  price: number
  unit_price?: number
  effective_price?: number
  standard_unit_price?: number
  regular_price?: number
  product_type?: string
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
  returnable_enabled?: 0 | 1
  return_product?: Record<string, unknown> | null
  return_product_id?: number | null
  return_quantity?: number
  return_product_name?: string
  returnable_charge?: 0 | 1
  returnable_source_line_key?: string
  returnable_source_product_id?: number
  returnable_source_product_name?: string
  quote_item_id?: number | string
  technical_order_item_id?: number
  online_order_item_id?: number
}

export type DocumentType = 'non_fiscal' | 'nfce' | 'nfe'
export type FulfillmentType = 'in_store' | 'takeaway' | 'pickup' | 'delivery' | 'table'
export type SurchargeCategory = 'freight' | 'packaging' | 'service' | 'other'

/** The customer of a sale as the checkout edits it. */
export type CheckoutCustomer = {
  [field: string]: unknown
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
  stateRegistration?: string
  taxpayerIndicator?: number | string
  save?: boolean
  /** The fields that were written at the till since this customer was chosen. */
  typed?: readonly string[]
}

/** The document that a tab was loaded from. */
export type CheckoutSource = {
  [field: string]: unknown
  type: string
  id: number | string
  label?: string
  total?: number
}

/** The terms of a sale on store credit, as the credit dialog asks for them. */
export type CreditTerms = {
  [field: string]: unknown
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
  items: Partial<CartLine>[]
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
  [column: string]: unknown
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
