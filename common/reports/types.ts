/** Answers a question that was written in plain words. */
export const smartReportTypes = [
  'smart_product',
  'smart_customers',
  'smart_least',
  'smart_dormant',
  'smart_employees',
  'smart_supplier',
  'smart_sales',
  'smart_best',
] as const

/** Built by choosing products and suppliers; the main process pages them. */
export const productReportTypes = [
  'products_sold_advanced',
  'suppliers_sold',
  'inventory_balance',
  'fashion_grade_sales',
  'fashion_collection_sales',
] as const

/** What "reports:run" answers beside the written questions. */
export const ordinaryReportTypes = [
  'products',
  'orders',
  'performance_compare',
  'daily',
  'shifts',
  'best_sellers',
  'vendors',
  'peak_hours',
  'purchase_list',
  'expiry',
  'sales',
  'returns',
  'cash',
  'cash_movements',
  'customers',
  'credit',
  'operators',
  'finance',
] as const

const deliveryReportTypes = ['delivery_daily', 'delivery_drivers', 'delivery_tables'] as const

export type SmartReportType = (typeof smartReportTypes)[number]
export type ProductReportType = (typeof productReportTypes)[number]
export type OrdinaryReportType = (typeof ordinaryReportTypes)[number]
export type DeliveryReportType = (typeof deliveryReportTypes)[number]

const isOneOf =
  <Type extends string>(types: readonly Type[]) =>
  (type: unknown): type is Type =>
    (types as readonly unknown[]).includes(type)

export const isProductReport = isOneOf(productReportTypes)
export const isSmartReport = isOneOf(smartReportTypes)
export const isDeliveryReport = isOneOf(deliveryReportTypes)

/** Every report that can be opened from the list of all of them; a line of business has more. */
export type ListedReportType = SmartReportType | ProductReportType | OrdinaryReportType

type Traits = {
  /**
   * Whose records it counts: on the Host what all registers sold; of this computer alone, because it needs lines of sales,
   * debts or drawers; or what all computers have alike, such as stock, ledger and returns.
   */
  counts: 'company' | 'register' | 'shop'
  /**
   * Whether the chosen people, shifts and registers narrow it: all of it, its sales but not its cash sessions, or nothing.
   * Screen and paper name only filters that hold.
   */
  filters: 'all' | 'sales' | 'none'
  /** Expenses and losses can be left out of its profit. */
  costs?: true
  /** Reads the records as they are now: no period narrows it. */
  current?: true
}

// biome-ignore format: a table is read line by line.
const traits: Record<ListedReportType | 'general_complete', Traits> = {
  // Put together from the overview.
  general_complete:         { counts: 'company',  filters: 'all', costs: true },
  smart_product:            { counts: 'register', filters: 'all' },
  smart_customers:          { counts: 'register', filters: 'all' },
  smart_least:              { counts: 'register', filters: 'all' },
  smart_dormant:            { counts: 'register', filters: 'all' },
  smart_employees:          { counts: 'shop',     filters: 'none', current: true },
  smart_supplier:           { counts: 'register', filters: 'all' },
  smart_sales:              { counts: 'register', filters: 'all' },
  smart_best:               { counts: 'register', filters: 'all' },
  products_sold_advanced:   { counts: 'register', filters: 'all' },
  suppliers_sold:           { counts: 'register', filters: 'all' },
  inventory_balance:        { counts: 'shop',     filters: 'none' },
  fashion_grade_sales:      { counts: 'register', filters: 'all' },
  fashion_collection_sales: { counts: 'register', filters: 'all' },
  products:                 { counts: 'shop',     filters: 'none', current: true },
  orders:                   { counts: 'register', filters: 'all' },
  performance_compare:      { counts: 'company',  filters: 'all' },
  daily:                    { counts: 'register', filters: 'none', costs: true },
  shifts:                   { counts: 'register', filters: 'sales' },
  best_sellers:             { counts: 'register', filters: 'all' },
  vendors:                  { counts: 'company',  filters: 'none' },
  peak_hours:               { counts: 'company',  filters: 'all' },
  purchase_list:            { counts: 'shop',     filters: 'none', current: true },
  expiry:                   { counts: 'shop',     filters: 'none' },
  sales:                    { counts: 'company',  filters: 'all', costs: true },
  returns:                  { counts: 'shop',     filters: 'none' },
  cash:                     { counts: 'register', filters: 'none' },
  cash_movements:           { counts: 'register', filters: 'none' },
  customers:                { counts: 'register', filters: 'all' },
  credit:                   { counts: 'register', filters: 'none' },
  operators:                { counts: 'company',  filters: 'none' },
  finance:                  { counts: 'shop',     filters: 'none' },
}
const traitsOf = (type: string): Partial<Traits> => (Object.hasOwn(traits, type) ? traits[type as 'sales'] : {})

export const filtersOf = (type: string): Traits['filters'] => traitsOf(type).filters ?? 'none'

export const countsCompany = (type: string): boolean => traitsOf(type).counts === 'company'
/** It is one for all computers, so that nobody has to say whose it is. */
export const countsShop = (type: string): boolean => traitsOf(type).counts === 'shop'

export const takesCosts = (type: string): boolean => traitsOf(type).costs === true

/** Of a shop for car parts. */
const currentParts = [
  'autoparts_stock',
  'autoparts_makes',
  'autoparts_locations',
  'autoparts_customer_vehicles',
  'autoparts_unlinked',
  'autoparts_supplier_prices',
]
export const isCurrent = (type: string): boolean => traitsOf(type).current === true || currentParts.includes(type)
