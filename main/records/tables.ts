import { categories, products } from '../database/schema/catalog'
import { customers } from '../database/schema/customers'
import { accounts } from '../database/schema/finance'
import { users, vendors } from '../database/schema/shop'
import { purchaseInvoices, purchaseItems, purchases, suppliers } from '../database/schema/stock'
import type { Table } from '../database/schema/table'
import {
  accountFields,
  categoryFields,
  customerFields,
  productFields,
  supplierFields,
  userFields,
  vendorFields,
} from './fields'

export type RecordTable = {
  table: Table
  /** The Host's, and sent to its registers: only it may change them. */
  hostMaster?: true
  /** Who may write them besides owners and administrators. */
  right?: string
  /** Columns that a form may write. Without a list the table is written by operations of its own. */
  fields?: readonly string[]
  searched?: readonly string[]
  filters: readonly string[]
}

/** The records that pages list, show by page and change, each as it is. Nothing of a request but a name chooses here. */
const recordTables: readonly RecordTable[] = [
  {
    table: products,
    hostMaster: true,
    right: 'products',
    fields: productFields,
    filters: ['subcategory', 'brand', 'product_type', 'storefront_published', 'favorite', 'supplier_id'],
  },
  {
    table: categories,
    hostMaster: true,
    right: 'products',
    fields: categoryFields,
    filters: ['active', 'storefront_visible', 'kitchen_route'],
  },
  {
    table: customers,
    hostMaster: true,
    right: 'customers',
    fields: customerFields,
    searched: ['reference', 'name', 'document', 'phone', 'whatsapp', 'email', 'tags'],
    filters: ['active'],
  },
  {
    table: vendors,
    hostMaster: true,
    fields: vendorFields,
    searched: ['name', 'document', 'phone'],
    filters: ['active'],
  },
  {
    table: suppliers,
    hostMaster: true,
    fields: supplierFields,
    searched: ['name', 'corporate_name', 'document', 'phone', 'whatsapp', 'email', 'contact_name', 'category'],
    filters: ['active', 'category'],
  },
  {
    table: accounts,
    fields: accountFields,
    searched: ['description', 'person', 'category'],
    filters: ['type', 'status', 'category'],
  },
  {
    table: users,
    hostMaster: true,
    fields: userFields,
    searched: ['name', 'username', 'role'],
    filters: ['active', 'role'],
  },
  { table: purchases, filters: ['status', 'supplier_id'] },
  { table: purchaseItems, filters: ['purchase_id', 'product_id'] },
  { table: purchaseInvoices, filters: ['status', 'supplier_id'] },
]

const byName = new Map(recordTables.map(entry => [entry.table.name, entry]))

export function recordTable(name: unknown, refusal = 'Tabela não permitida'): RecordTable {
  const found = byName.get(name as string)
  if (!found) throw new Error(refusal)
  return found
}

/** What a row of operators shows: never what a PIN could be found out from. */
export function withoutPin(row: Record<string, unknown>) {
  const { pin_hash, password_hash: _, ...shown } = row
  return { ...shown, hasPin: !!pin_hash }
}
