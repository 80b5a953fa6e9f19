import type { ReturnFinancialPlan } from '../money/types'

export type ExchangeMethod = 'cash' | 'pix' | 'debit' | 'credit' | 'other'

export type ExchangeRequest = {
  saleId: number
  /** What comes back: on sale again, or set apart. */
  returns: readonly { saleItemId: number; quantity: number; restock: boolean }[]
  replacements: readonly { productId: number; variantId?: number | null; quantity: number }[]
  reason?: string
  pin?: string
}

export type ExchangeConfirmation = ExchangeRequest & {
  /** What arrives again under it is the same exchange. */
  requestId: string
  quoteHash: string
  paymentMethod?: ExchangeMethod
  /** The difference has been handed over. */
  paymentConfirmed?: boolean
}

export type ExchangeSaleRow = {
  id: number
  number: string
  customer_name: string | null
  created_at: string
  total: number
}

export type ExchangedSale = { id: number; number: string; date: string; customer: string; total: number }

export type ExchangeableLine = {
  id: number
  product_id: number | null
  variant_id: number | null
  description: string
  variant_name: string | null
  quantity: number
  /** Pieces that were neither exchanged nor returned yet. */
  remaining: number
  /** Its share of what the sale came to. */
  lineCents: number
}

export type ExchangeDetail = { sale: ExchangedSale; items: ExchangeableLine[]; history: ExchangeReceipt[] }

type Piece = {
  productId: number
  variantId: number | null
  name: string
  variantName: string
  quantity: number
  unit: string
  amount: number
}
export type ReturnedPiece = Piece & { saleItemId: number; key: string; restock: boolean }
export type ReplacementPiece = Piece & { price: number }

type Figures = {
  /** What the pieces are worth that come back, and those that leave. */
  returned: number
  replacement: number
  /** Above 0 the customer owes it, below 0 the shop does. */
  difference: number
  debtReduction: number
  /** What is left to hand over, with the same sign. */
  settlement: number
}

export type ExchangeQuote = Figures & {
  sale: ExchangedSale
  returns: ReturnedPiece[]
  replacements: ReplacementPiece[]
  reason: string
  priceMode: string
  /** Another one when anything changed that the exchange builds on. */
  quoteHash: string
}

/** The quote with what the page need not know. */
export type ExchangePlan = Omit<ExchangeQuote, 'returns'> & {
  returns: (ReturnedPiece & { cost: number })[]
  debt: ReturnFinancialPlan['debt']
  stockChanges: StockChange[]
}

export type StockChange = { productId: number; variantId: number | null; before: number; delta: number }

export type ExchangeReceipt = Figures & {
  number: string
  createdAt: string
  operator: string
  sale: ExchangedSale
  returns: ReturnedPiece[]
  replacements: ReplacementPiece[]
  paymentMethod: ExchangeMethod
  reason: string
  returnId: number
  /** It was stored before; nothing was written. */
  deduplicated?: true
}
