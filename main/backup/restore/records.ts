import type { Table } from '../../database/schema/table'
import { tables } from '../../database/schema/tables'

/*
 * Which rows of a company's database belong together, for whoever brings a part of a copy back: a sale without its
 * payments, or a bill whose payment is missing, is worse than none.
 */

/** In the order in which they are offered; the tables of a group in the order in which they are brought back. */
export const restoreGroups: Readonly<Record<string, readonly string[]>> = {
  barcodes: [],
  customers: [
    ...['customers', 'customer_pets', 'customer_returnables', 'service_appointments', 'service_contracts'],
    ...['service_quotes', 'service_work_orders', 'technical_service_orders', 'gas_customer_preferences526'],
    ...['petshop_service_plans', 'petshop_plan_contracts', 'petshop_appointments', 'petshop_stays'],
    ...['petshop_contract_templates', 'petshop_contracts', 'petshop_prescriptions', 'petshop_documents'],
    ...['petshop_communication_consents', 'petshop_notifications', 'petshop_timeline'],
    ...['autoparts_customer_vehicles', 'autoparts_work_orders', 'autoparts_warranties', 'service_membership_plans'],
  ],
  products: [
    ...['categories', 'products', 'product_variants', 'product_batches', 'supplier_products', 'stock_alerts'],
    'stock_bulk_requests',
  ],
  sales: [
    ...['sales', 'sale_items', 'sale_payments', 'sale_item_batches', 'sale_item_recipe_usage'],
    ...['sale_discount_authorizations', 'product_returns', 'product_return_items', 'gas_orders522'],
  ],
  finance: [
    ...['accounts', 'account_payments', 'credit_sales', 'credit_installments', 'credit_payments', 'cash_sessions'],
    ...['cash_movements', 'internal_consumptions', 'internal_consumption_items', 'cost_entries'],
  ],
  suppliers: ['suppliers', 'purchases', 'purchase_items', 'purchase_invoices', 'purchase_list_items'],
  restaurant: [
    ...['restaurant_tables', 'restaurant_table_items', 'table_partial_payments', 'preparation_tickets'],
    'operation_areas',
  ],
  fiscal: ['fiscal_documents', 'fiscal_retry_queue', 'tef_transactions'],
}

/** What people registered: the copy's row takes the place of the one here. Of everything else only what is missing comes. */
export const registered: ReadonlySet<string> = new Set([
  ...['customers', 'customer_pets', 'categories', 'products', 'product_variants', 'product_batches'],
  ...['supplier_products', 'suppliers', 'autoparts_customer_vehicles'],
])

type Part = { part: string; column: string; record: string; key: string }

const of = (record: string, column: string, parts: readonly string[], key = 'id'): Part[] =>
  parts.map(part => ({ part, column, record, key }))

/** Rows that come with a record, never alone: where it is still here, they were taken away on purpose. */
export const parts: readonly Part[] = [
  ...of('sales', 'sale_id', [
    ...['sale_items', 'sale_payments', 'credit_sales', 'fiscal_documents', 'fiscal_retry_queue', 'tef_transactions'],
    ...['customer_returnables', 'customer_credit_redemptions447', 'fashion_exchanges', 'gas_orders522'],
    ...['technical_service_orders', 'second_payments'],
  ]),
  ...of('sales', 'sale_id', ['petshop_credit_ledger', 'petshop_fiscal_pending']),
  ...of('sale_items', 'sale_item_id', ['petshop_sale_item_links']),
  ...of('petshop_plan_contracts', 'contract_id', ['petshop_credit_ledger']),
  ...of('customer_pets', 'pet_id', ['petshop_pet_contacts', 'petshop_weight_history', 'petshop_vaccinations']),
  ...of('petshop_documents', 'document_id', ['petshop_document_access_log']),
  ...of('sales', 'sale_id', ['autoparts_sale_context']),
  ...of('service_quotes', 'quote_id', ['autoparts_quote_context']),
  ...of('products', 'product_id', [
    ...['autoparts_product_fitments', 'autoparts_product_relations', 'autoparts_stock_locations'],
    'autoparts_inventory_counts',
  ]),
  ...of('products', 'related_product_id', ['autoparts_product_relations']),
  ...of('gas_orders522', 'order_id', ['gas_order_items522', 'gas_stock_reservations524', 'gas_events522']),
  ...of('technical_service_orders', 'order_id', ['technical_service_order_items', 'technical_service_order_events']),
  ...of('sales', 'used_sale_id', ['customer_credit_authorizations447', 'customer_balance_authorizations530']),
  ...of('sales', 'partial_sale_id', ['table_partial_payments']),
  ...of('sales', 'final_sale_id', ['table_partial_payments']),
  ...of('sale_items', 'sale_item_id', ['sale_item_batches', 'sale_item_recipe_usage', 'sale_return_lines447']),
  ...of('credit_sales', 'credit_sale_id', [
    ...['credit_installments', 'credit_payments', 'credit_sale_cancellations', 'reminders'],
  ]),
  ...of('credit_payments', 'payment_id', ['credit_status_reversals']),
  ...of('product_returns', 'return_id', [
    ...['product_return_items', 'sale_return_financials447', 'sale_return_lines447', 'sale_return_refunds457'],
    ...['customer_credit_vouchers447', 'fashion_exchanges'],
  ]),
  ...of('product_returns', 'return_sync_uuid', ['product_return_outbox'], 'sync_uuid'),
  ...of('customer_returnables', 'return_sync_uuid', ['product_return_outbox'], 'sync_uuid'),
  ...of('suppliers', 'supplier_id', ['supplier_products']),
  ...of('accounts', 'account_id', ['account_payments']),
  ...of('cash_sessions', 'cash_session_id', ['cash_movements']),
  ...of('internal_consumptions', 'consumption_id', ['internal_consumption_items']),
  ...of('cost_entries', 'cost_entry_id', ['cost_entry_items']),
  ...of('purchases', 'purchase_id', [
    ...['purchase_items', 'purchase_invoices', 'purchase_stock_corrections458', 'purchase_write_requests532'],
    'accounts',
  ]),
  ...of('purchase_invoices', 'purchase_invoice_id', ['purchase_invoice_product_links']),
  ...of('restaurant_tables', 'table_id', ['restaurant_table_items', 'table_partial_payments']),
  ...of('business_operations', 'operation_id', ['operation_areas']),
]

/** These return to a record that stayed, too: nobody takes a note away from a sale to correct it. */
export const comesAlone: ReadonlySet<string> = new Set(['fiscal_documents', 'customer_returnables'])

/** Offered under a name of their own, so they bring the record along that they belong to: debts their sales. */
export const callsForRecord: ReadonlySet<string> = new Set(['credit_sales'])

/** Written before their sale, which charges them: one that is still open here was charged by a sale that was missing. */
export const chargedBySales = ['gas_orders522', 'technical_service_orders', 'service_quotes'] as const

/** Columns that name a record which comes along where it is missing, though its row could do without it. */
const companions: Readonly<Record<string, string>> = {
  'credit_installments.account_id': 'accounts',
  'credit_sale_cancellations.refund_account_id': 'accounts',
  'sale_return_refunds457.movement_id': 'cash_movements',
  'sale_return_refunds457.reversal_movement_id': 'cash_movements',
  'sale_return_refunds457.cash_session_id': 'cash_sessions',
  'sale_return_lines447.return_id': 'product_returns',
  'fashion_exchanges.return_id': 'product_returns',
  'customer_credit_redemptions447.voucher_id': 'customer_credit_vouchers447',
  'customer_credit_vouchers447.return_id': 'product_returns',
  'gas_orders522.route_id': 'gas_routes522',
  'gas_orders522.driver_id': 'gas_drivers522',
  'gas_routes522.driver_id': 'gas_drivers522',
  'customers.vendor_id': 'vendors',
  'autoparts_customer_vehicles.catalog_vehicle_id': 'autoparts_vehicles',
}

/** Columns of these names mean the same records where nothing in the schema says so. */
const usualLinks: Readonly<Record<string, string>> = {
  operator_id: 'users',
  customer_id: 'customers',
  supplier_id: 'suppliers',
  product_id: 'products',
  variant_id: 'product_variants',
  return_product_id: 'products',
  returnable_source_product_id: 'products',
  voucher_id: 'customer_credit_vouchers447',
}

export type Link = {
  column: string
  table: string
  /** What becomes of a row whose record is missing here: it brings it along, does without it, or keeps the bare number. */
  missing: 'brought' | 'emptied' | 'kept'
}

/** Every column of a table that names a record of another one. */
export function linksOf(table: string): Link[] {
  const { columns = {} } = tables.find(({ name }) => name === table) ?? ({} as Partial<Table>)
  return Object.entries(columns).flatMap(([column, definition]): Link[] => {
    const companion = companions[`${table}.${column}`]
    if (companion) return [{ column, table: companion, missing: 'brought' }]
    const referred = /REFERENCES (\w+)/.exec(definition)?.[1]
    if (referred === 'users' || referred === 'payment_methods') return []
    // Who is credited with a sale is gone once a shop was emptied.
    const isNeeded = definition.includes('NOT NULL') || referred === 'vendors'
    if (referred) return [{ column, table: referred, missing: isNeeded ? 'brought' : 'emptied' }]
    const usual = usualLinks[column]
    return usual ? [{ column, table: usual, missing: 'kept' }] : []
  })
}

/**
 * Links that a record lost when another one was removed, or came back without, and that it gets back with it: without the
 * first one its quote would be sold a second time.
 */
export const rejoined: readonly { table: string; column: string; with: readonly string[]; record: string }[] = [
  { table: 'service_quotes', column: 'sale_id', with: ['converted_at'], record: 'sales' },
  { table: 'product_returns', column: 'sale_id', with: [], record: 'sales' },
  { table: 'technical_service_orders', column: 'sale_id', with: ['removed_sale_id'], record: 'sales' },
  { table: 'customer_returnables', column: 'sale_id', with: ['sale_item_id'], record: 'sales' },
  { table: 'petshop_credit_ledger', column: 'sale_id', with: [], record: 'sales' },
  { table: 'autoparts_work_orders', column: 'sale_id', with: [], record: 'sales' },
  { table: 'autoparts_warranties', column: 'sale_id', with: [], record: 'sales' },
  { table: 'petshop_appointments', column: 'sale_id', with: [], record: 'sales' },
  { table: 'petshop_plan_contracts', column: 'sale_id', with: [], record: 'sales' },
  { table: 'petshop_stays', column: 'sale_id', with: [], record: 'sales' },
  {
    table: 'petshop_sale_item_links',
    column: 'pet_id',
    with: ['customer_id', 'appointment_id', 'plan_contract_id', 'notes'],
    record: 'customer_pets',
  },
  { table: 'cash_movements', column: 'sale_id', with: [], record: 'sales' },
  { table: 'second_payments', column: 'holder_sale_id', with: [], record: 'sales' },
  { table: 'sales', column: 'cash_session_id', with: [], record: 'cash_sessions' },
  { table: 'products', column: 'supplier_id', with: [], record: 'suppliers' },
  { table: 'product_batches', column: 'supplier_id', with: [], record: 'suppliers' },
  { table: 'purchase_list_items', column: 'supplier_id', with: [], record: 'suppliers' },
  { table: 'customer_store_credit_movements', column: 'credit_payment_id', with: [], record: 'credit_payments' },
]

/**
 * By what a record is the same one whatever its number: each entry is a sign of its own, whose first column must say
 * something; the others count with it. A record of the same number that was made in the same moment is the same one, too.
 */
export const signs: Readonly<Record<string, readonly (readonly string[])[]>> = {
  users: [['username']],
  sales: [['sync_uuid'], ['number']],
  product_returns: [['sync_uuid'], ['local_uuid'], ['return_number']],
  customer_returnables: [['sync_uuid'], ['local_uuid']],
  products: [['cloud_sync_key']],
  product_variants: [['cloud_sync_key']],
  categories: [['name']],
  customers: [['created_at', 'name']],
  suppliers: [['created_at', 'name']],
  vendors: [['name']],
  supplier_products: [['supplier_id', 'product_id']],
  accounts: [
    ['created_at', 'type', 'description', 'installment', 'due_date', 'amount'],
    ['created_at', 'type', 'description', 'installment'],
  ],
  cash_sessions: [['device_fingerprint', 'opened_at']],
  internal_consumptions: [['reference', 'created_at']],
  purchases: [['access_key']],
  purchase_invoices: [['import_code'], ['access_key']],
  service_quotes: [['quote_number', 'created_at']],
  restaurant_tables: [['code']],
  business_operations: [['code']],
  fiscal_documents: [['access_key']],
  tef_transactions: [['request_uuid']],
  stock_alerts: [['product_id']],
  gas_orders522: [['request_id']],
  gas_routes522: [['request_id']],
  gas_drivers522: [['created_at', 'name']],
  technical_service_orders: [['order_number', 'created_at']],
  autoparts_vehicles: [['source_model_id', 'source_year_id', 'source_brand_id', 'vehicle_type']],
  autoparts_work_orders: [['order_number']],
  autoparts_warranties: [['protocol']],
}

/** Nothing outside names these rows by their number, so they take another one where theirs is in use. */
export const renumbered: ReadonlySet<string> = new Set([
  ...['customer_credit_vouchers447', 'customer_credit_redemptions447', 'fashion_exchanges'],
  ...['autoparts_product_fitments', 'autoparts_product_relations', 'vendors', 'second_payments'],
])
