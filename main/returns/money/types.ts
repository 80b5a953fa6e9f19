import type { CreditDisposition, ReturnDestination } from '../../../common/selling/returns'
import type { creditInstallments } from '../../database/schema/credit'
import type { saleReturnFinancials, saleReturnLines, saleReturnRefunds } from '../../database/schema/returns'
import type { saleItems } from '../../database/schema/sales'
import type { RowOf } from '../../database/schema/table'

/** A sale whose goods may come back. */
export type ReturnedSale = {
  id: number
  number: string
  customerId: number | null
  customerName: string
  total: number
  createdAt: string
  technicalOrderId: number | null
  technicalOrderNumber: string
}

export type ReturnableSaleLine = RowOf<typeof saleItems> & {
  /** A service of a repair: money comes back for it, no goods. */
  financialOnly: boolean
  /** Its share of what the sale came to. */
  lineCents: number
  returnedQuantity: number
  remaining: number
  /** What the customer still owes of containers, where the line is their deposit. */
  returnableId: number | null
}

export type SaleReturnDetail = { sale: ReturnedSale; items: ReturnableSaleLine[] }

export type ReturnQuoteLine = {
  saleItemId?: number | null
  productId?: number | null
  variantId?: number | null
  quantity: number
  destination?: ReturnDestination
}

export type ReturnQuoteRequest = {
  saleId: number
  items: readonly ReturnQuoteLine[]
  customerId?: number | null
  creditDisposition?: CreditDisposition
  pin?: string
}

/** What a return comes to before anything of it is written. */
export type ReturnFinancialPlan = {
  sale: ReturnedSale
  customer: { id: number; name: string }
  lines: {
    saleItemId: number
    productId: number | null
    variantId: number | null
    name: string
    quantity: number
    amountCents: number
    amount: number
    financialOnly: boolean
    destination: ReturnDestination
    /**
     * The containers that the customer owes for the line before, where this one is their deposit. Who stores the return
     * settles them as far as they are open, and names them in the line's row: cancelling opens them again.
     */
    returnableId: number | null
  }[]
  amountCents: number
  /** Taken off what the customer still owes for this sale. */
  debtCents: number
  creditCents: number
  /** What is left after the debt. */
  availableSettlementCents: number
  disposition: CreditDisposition
  /** The last installment first. */
  debt: { id: number; creditSaleId: number; before: RowOf<typeof creditInstallments>; amountCents: number }[]
  /** Another one when anything of the above changed. */
  quoteHash: string
}

/** The quote as the page sees it. Its hash goes back with "returns:create". */
export type ReturnQuote = Omit<ReturnFinancialPlan, 'debt'>

export type ReturnSalesSearch = { search?: string; from?: string; to?: string; page?: number; pin?: string }

/** A sale that a return may begin with. */
export type ReturnSaleRow = {
  id: number
  number: string
  total: number
  customer_name: string | null
  created_at: string
  business_date: string
  business_time: string
}

export type ReturnSalesPage = {
  rows: ReturnSaleRow[]
  page: number
  hasMore: boolean
  pageSize: number
  /** What was looked for and not found here was sold there. */
  elsewhere?: { number: string; register: string }
}

export type ReturnFinancialReceipt = Omit<RowOf<typeof saleReturnFinancials>, 'disposition'> & {
  disposition: CreditDisposition
  return_number: string
  customer_name: string
  /** Of the return: `active` or `cancelled`. */
  status: string
  operator_name: string
  sale_number: string | null
  voucher_id: number | null
  code: string | null
  balance_cents: number | null
  issued_cents: number | null
  origin_register: string | null
  technicalOrder: { id: number; order_number: string } | null
  refund: RowOf<typeof saleReturnRefunds> | null
  items: (RowOf<typeof saleReturnLines> & { name: string })[]
}

/** Credit that a customer got for returned goods. The code itself never reaches the page. */
export type VoucherSource = {
  type?: undefined
  id: number
  customerId: number
  returnId: number
  returnNumber: string
  saleNumber: string
  customerName: string
  register: string
  createdAt: string
  status: string
  issued: number
  balance: number
  reserved: number
  reservedUntil: number | null
  available: number
  codeSuffix: string
}

/** In the place of a voucher's id: the customer's own money. */
export const balanceSourceId = -530

export type BalanceSource = {
  type: 'balance'
  id: typeof balanceSourceId
  customerId: number
  balance: number
  available: number
  reserved: number
  /** Only on the Host. */
  canUse: boolean
  returnNumber: string
  saleNumber: string
  register: string
  message: string
}

/** What a customer may pay with at the checkout. */
export type CreditSource = VoucherSource | BalanceSource

export type CreditRequest = {
  customerId: number | null
  /** What is still to be paid in the sale. */
  maxAmount?: number
  replaceToken?: string
  amount?: number
} & ({ code: string } | { adminPin: string; voucherId: number })

/** What a payment of the sale says of its credit. */
export type CreditPayment = { token: string; amount: number; customerId?: number | null }

export type CreditAuthorization = {
  token: string
  amount: number
  customerId?: number
  voucher: VoucherSource | Pick<BalanceSource, 'id' | 'type'>
}
