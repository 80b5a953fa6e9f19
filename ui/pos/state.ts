import { create } from 'zustand'
import type { OperatorView } from '../../common/operator'
import type { CartLine, CreditTerms } from '../../common/sale'
import { createSaleTab } from './drafts'
import type {
  LoadedSource,
  ParkedCharge,
  PaymentRow,
  PendingCharge,
  PosPaymentConfig,
  PosPaymentMethod,
  SaleDraft,
  SaleTab,
} from './types'

/**
 * The one state of the till. Screens read it with `usePos(pos => …)`; every operation reads `pos()` and writes with
 * `setPos`, which is readable at once: two scans within one frame see each other's line.
 */
export type PosState = {
  operator: OperatorView | null
  businessProfile: string

  tabs: SaleTab[]
  activeTabId: string
  /** The active tab's sale as it stands now; its tab keeps a copy when another one comes to the front. */
  draft: SaleDraft

  products: Record<string, unknown>[]
  productsVersion: number
  categories: Record<string, unknown>[]
  catalogLoading: boolean
  allowNegativeStock: boolean
  allowNegativeStockKnown: boolean
  fiscal: Record<string, unknown> | null
  settings: Record<string, string>

  paymentMethods: PosPaymentMethod[]
  paymentConfig: PosPaymentConfig
  cashSession: Record<string, unknown> | null
  cashKnown: boolean

  checkoutOpen: boolean
  checkoutStep: 'payment' | 'details' | 'quote' | 'order'
  expressCheckout: boolean
  paymentRows: PaymentRow[]
  splitMode: 'single' | 'second'
  selectedRow: number
  vendorId: number | 'none' | ''
  returnableDepositMode: '' | 'paid' | 'unpaid'
  creditTerms: CreditTerms | null
  creditFiscalChoice: null | 'now' | 'paid' | 'later'
  preparationAfterPayment: boolean
  source: LoadedSource | null
  tablePartialSummary: Record<string, unknown> | null

  charge: PendingCharge | null
  parkedCharges: ParkedCharge[]
  quickPixRequest: { methodId: number; nonce: number } | null
  /** A sale is being stored or a charge goes on: tab and cart commands wait. */
  busy: boolean
}

const firstTab = createSaleTab(1)

export const usePos = create<PosState>(() => ({
  operator: null,
  businessProfile: 'retail',
  tabs: [firstTab],
  activeTabId: firstTab.id,
  draft: firstTab.draft,
  products: [],
  productsVersion: 0,
  categories: [],
  catalogLoading: true,
  allowNegativeStock: true,
  allowNegativeStockKnown: false,
  fiscal: null,
  settings: {},
  paymentMethods: [],
  paymentConfig: { pixMode: 'none' },
  cashSession: null,
  cashKnown: false,
  checkoutOpen: false,
  checkoutStep: 'payment',
  expressCheckout: false,
  paymentRows: [],
  splitMode: 'single',
  selectedRow: 0,
  vendorId: '',
  returnableDepositMode: '',
  creditTerms: null,
  creditFiscalChoice: null,
  preparationAfterPayment: false,
  source: null,
  tablePartialSummary: null,
  charge: null,
  parkedCharges: [],
  quickPixRequest: null,
  busy: false,
}))

export const pos = usePos.getState
export const setPos = usePos.setState

export const updateDraft = (change: Partial<SaleDraft>): void =>
  setPos(({ draft }) => ({ draft: { ...draft, ...change, updatedAt: new Date().toISOString() } }))

/** Writes the cart. The same list back means that nothing changed. */
export function setCart(cart: CartLine[]): void {
  if (cart !== pos().draft.cart) updateDraft({ cart })
}
