import { create } from 'zustand'
import { type Fields, idOf } from '../../common/fields'
import type { OperatorView } from '../../common/people/operator'
import type { SaleAgreement } from '../../common/selling/agreement'
import type { CartLine, CreditTerms } from '../../common/selling/sale'
import type { TillScale } from '../../common/selling/scale'
import type { ProductListState } from '../shell/words/sale/product-list'
import { type PosDisplay, posDisplayDefaults } from './display'
import { createSaleTab } from './drafts'
import type {
  DoorMethod,
  LoadedSource,
  OpenQuestion,
  ParkedCharge,
  Paying,
  PaymentRow,
  PosPaymentConfig,
  PosPaymentMethod,
  SaleDraft,
  SaleTab,
} from './types'

/** The catalogue on the screen: what it is narrowed to, its page, and the product that the arrow keys are on. */
export type ProductGrid = ProductListState<Fields> & {
  wantedPage: number
  category: string
  collection: string
  gender: string
  /** -1 while nobody uses the arrow keys. */
  selected: number
  /** Where the selection goes once the next page shows. */
  landing: 'first' | 'last' | null
  /** Grows when the catalog changed, so that the page is read again. */
  revision: number
}

const emptyGrid: ProductGrid = {
  rows: [],
  total: 0,
  page: 1,
  loaded: false,
  loading: true,
  error: '',
  queryKey: '',
  wantedPage: 1,
  category: '',
  collection: '',
  gender: '',
  selected: -1,
  landing: null,
  revision: 0,
}

export type FilterOption = { value: string; products: number }

/**
 * The one state of the till. Screens read it with `usePos(pos => …)`; every operation reads `pos()` and writes with
 * `setPos`, which is readable at once: two scans within one frame see each other's line.
 */
export type PosState = {
  operator: OperatorView | null
  businessProfile: string
  /** This shop serves tables. */
  tables: boolean

  tabs: SaleTab[]
  activeTabId: string
  /** The active tab's sale as it stands now; its tab keeps a copy when another one comes to the front. */
  draft: SaleDraft

  products: Record<string, unknown>[]
  categories: Record<string, unknown>[]
  catalogLoading: boolean
  allowNegativeStock: boolean
  fiscal: Record<string, unknown> | null
  settings: Record<string, string>

  paymentMethods: PosPaymentMethod[]
  paymentConfig: PosPaymentConfig
  /** What drivers take at the door; null where no deliveries leave from this computer. */
  doorMethods: DoorMethod[] | null
  cashSession: Record<string, unknown> | null
  cashKnown: boolean

  checkoutOpen: boolean
  checkoutStep: 'payment' | 'details' | 'quote' | 'order'
  expressCheckout: boolean
  paymentRows: PaymentRow[]
  splitMode: 'single' | 'second'
  selectedRow: number
  returnableDepositMode: '' | 'paid' | 'unpaid'
  creditTerms: CreditTerms | null
  creditFiscalChoice: null | 'now' | 'paid' | 'later'
  preparationAfterPayment: boolean
  source: LoadedSource | null
  tablePartialSummary: Record<string, unknown> | null

  paying: Paying
  /** What the engine promised before money was asked for outside the drawer. It holds until the sale is stored. */
  agreement: SaleAgreement | null
  parkedCharges: ParkedCharge[]
  quickPixRequest: { methodId: number; nonce: number } | null

  /** Company and operator, as parts of the keys under which the page keeps tabs and parked charges. */
  companyScope: string
  /** Company and register, for what belongs to this computer alone. */
  deviceScope: string
  display: PosDisplay
  /** What clothes are sorted by. */
  fashion: { collections: FilterOption[]; genders: FilterOption[] }
  grid: ProductGrid
  /** Categories of the part of the shop that this till was opened for. */
  areaCategories: string[]
  /** The text of the search field, which is also where a scanner types. */
  search: string
  /** "3×": how many of the product that comes next. */
  nextQuantity: number
  /** Codes that are being looked up: their products are on their way to the cart. */
  lookups: number
  /** A table is compared with its stored bill: its items rest. */
  tableChecking: boolean
  scale: TillScale | null
  /** What must be answered before a product goes into the cart. */
  question: OpenQuestion | null
  /** The line that was added or changed last; it stays in view. */
  touchedLine: { tabId: string; lineKey: string; at: number } | null
}

/** Everything of a payment that belongs to one sale only, as it is before one is begun. */
export const noCheckout = {
  checkoutOpen: false,
  checkoutStep: 'payment',
  expressCheckout: false,
  paymentRows: [],
  splitMode: 'single',
  selectedRow: 0,
  returnableDepositMode: '',
  creditTerms: null,
  creditFiscalChoice: null,
  preparationAfterPayment: false,
  source: null,
  tablePartialSummary: null,
  paying: { at: 'choosing' },
  agreement: null,
  quickPixRequest: null,
  question: null,
  nextQuantity: 1,
} satisfies Partial<PosState>

const firstTab = createSaleTab(1)

export const usePos = create<PosState>(() => ({
  operator: null,
  businessProfile: 'retail',
  tables: false,
  tabs: [firstTab],
  activeTabId: firstTab.id,
  draft: firstTab.draft,
  products: [],
  categories: [],
  catalogLoading: true,
  allowNegativeStock: true,
  fiscal: null,
  settings: {},
  paymentMethods: [],
  paymentConfig: { pixMode: 'none' },
  doorMethods: null,
  cashSession: null,
  cashKnown: false,
  ...noCheckout,
  parkedCharges: [],
  companyScope: 'empresa-local',
  deviceScope: 'empresa-local--caixa-local',
  display: posDisplayDefaults,
  fashion: { collections: [], genders: [] },
  grid: emptyGrid,
  areaCategories: [],
  search: '',
  lookups: 0,
  tableChecking: false,
  scale: null,
  touchedLine: null,
}))

export const pos = usePos.getState
export const setPos = usePos.setState

export const updateDraft = (change: Partial<SaleDraft>): void =>
  setPos(({ draft }) => {
    const { customer } = change
    // Pets and plans are one person's: nobody else gets them with the sale.
    const others = customer && idOf(customer.id) !== idOf(draft.customer.id) && { petshopContext: null }
    return { draft: { ...draft, ...others, ...change, updatedAt: new Date().toISOString() } }
  })

/** Writes the cart. The same list back means that nothing changed. */
export function setCart(cart: CartLine[]): void {
  if (cart !== pos().draft.cart) updateDraft({ cart })
}

/** Writes only what has other contents than before: a list that was read again draws nothing again. */
export function setPosIfChanged(change: Partial<PosState>): void {
  const state = pos()
  const changed = Object.entries(change).filter(
    ([field, value]) => JSON.stringify(value) !== JSON.stringify(state[field as keyof PosState]),
  )
  if (changed.length) setPos(Object.fromEntries(changed))
}
