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
export type OrdinaryReportType = (typeof ordinaryReportTypes)[number]
export type DeliveryReportType = (typeof deliveryReportTypes)[number]

const isOneOf =
  <Type extends string>(types: readonly Type[]) =>
  (type: unknown): type is Type =>
    (types as readonly unknown[]).includes(type)

export const isProductReport = isOneOf(productReportTypes)
export const isSmartReport = isOneOf(smartReportTypes)
export const isDeliveryReport = isOneOf(deliveryReportTypes)

const filtered = new Set<string>([
  ...smartReportTypes,
  // Put together from the overview.
  'general_complete',
  'products_sold_advanced',
  'suppliers_sold',
  'fashion_grade_sales',
  'fashion_collection_sales',
  'orders',
  'performance_compare',
  'best_sellers',
  'peak_hours',
  'sales',
  'customers',
])
filtered.delete('smart_employees')

/**
 * Whether the chosen people, shifts and registers narrow a report: all of it, its sales but not its cash sessions, or
 * nothing. Screen and paper name only filters that hold.
 */
export function filtersOf(type: string): 'all' | 'sales' | 'none' {
  if (type === 'shifts') return 'sales'
  return filtered.has(type) ? 'all' : 'none'
}

/** On the Host these count what all registers sold. The others need its lines, debts or drawers, and count this computer's. */
export const countsCompany = (type: string): boolean =>
  ['sales', 'peak_hours', 'performance_compare', 'operators'].includes(type)

/** Whether expenses and losses can be left out of a report's profit. */
export const takesCosts = (type: string): boolean => ['sales', 'daily', 'general_complete'].includes(type)

const current = new Set([
  'products',
  'smart_employees',
  'purchase_list',
  'autoparts_stock',
  'autoparts_makes',
  'autoparts_locations',
  'autoparts_customer_vehicles',
  'autoparts_unlinked',
  'autoparts_supplier_prices',
])
/** Reads the records as they are now: no period narrows it. */
export const isCurrent = (type: string): boolean => current.has(type)
