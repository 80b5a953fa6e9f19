import type { Fields } from '../../../../../common/fields'
import type { Db } from '../../../../database/connection'
import { statement } from '../../../../database/statements'
import { tombstones } from '../../../../finance/purge/tombstones'
import { listedRows } from '../../../../stock/purchase-list/list'
import type { PurchaseListRow } from '../../../../stock/purchase-list/types'
import type { Changes } from './changes'
import { hostRestaurantTablesSnapshot } from './restaurant-tables'

export type SentRow = Fields & { sourceMasterId: string }

/** One list of the Host's copy. */
export type Source = {
  section: string
  /** What may have changed: ids of rows, or all of them. */
  touched(db: Db, changes: Changes): readonly number[] | 'all'
  /** Gives the named rows, or all, a few at a time. */
  rows(db: Db, ids: readonly number[] | 'all'): Iterable<SentRow[]>
}

const pageRows = 100

/** A long list by its ids, a few rows at a time. */
function* inPages<Row>(
  most: number,
  idOf: (row: Row) => number,
  read: (after: number, limit: number) => Row[],
): Iterable<Row[]> {
  for (let after = 0, left = most; left > 0; ) {
    const rows = read(after, Math.min(left, pageRows))
    if (!rows.length) return
    after = idOf(rows.at(-1)!)
    left -= rows.length
    yield rows
  }
}

/** The rows of a table as they stand there, each under its id here. */
function tableSource(section: string, table: string, most: number, more: Partial<Plain> = {}): Source {
  const { select = `SELECT ${table}.* FROM ${table}`, without = [], purged, touched } = more
  const own = ({ id, ...row }: Fields & { id: number }): SentRow => {
    const sent: Record<string, unknown> = { id, ...row }
    for (const column of without) delete sent[column]
    return { ...sent, sourceMasterId: String(id) }
  }
  return {
    section,
    touched: touched ?? ((_, changes) => [...(changes.get(table) ?? [])]),
    *rows(db, ids) {
      if (ids !== 'all') {
        const rows = statement<Fields & { id: number }>(
          db,
          `${select} WHERE ${table}.id IN (SELECT value FROM json_each(?)) ORDER BY ${table}.id`,
        ).all(JSON.stringify(ids))
        const gone = purged && rows.length < ids.length ? tombstones(purged).filter(({ id }) => ids.includes(id)) : []
        yield [...rows.map(own), ...gone]
        return
      }
      const page = statement<Fields & { id: number }>(
        db,
        `${select} WHERE ${table}.id > ? ORDER BY ${table}.id LIMIT ?`,
      )
      const read = (after: number, limit: number) => page.all(after, limit)
      for (const rows of inPages(most, ({ id }) => id, read)) yield rows.map(own)
      if (purged) yield tombstones(purged)
    },
  }
}

type Plain = {
  select: string
  without: readonly string[]
  /** Those deleted for good are named, so that no register keeps them. */
  purged: 'customers' | 'accounts'
  touched: Source['touched']
}

/** A short list that is made from several tables, and read whole whenever one of them changed. */
const wholeList = (section: string, tables: readonly string[], read: () => SentRow[]): Source => ({
  section,
  touched: (_, changes) => (tables.some(table => changes.has(table)) ? 'all' : []),
  *rows() {
    yield read()
  },
})

export const masterSources: readonly Source[] = [
  tableSource('operators', 'users', 5000),
  tableSource('categories', 'categories', 50_000),
  tableSource('customers', 'customers', 200_000, {
    // Every register sums these up for itself.
    without: ['total_spent', 'purchase_count', 'last_purchase_at', 'credit_balance', 'synced_at'],
    purged: 'customers',
  }),
  tableSource('suppliers', 'suppliers', 10_000),
  tableSource('supplierProducts', 'supplier_products', 200_000, {
    select: `SELECT supplier_products.*, suppliers.name AS supplierName, suppliers.document AS supplierDocument,
        products.cloud_sync_key AS catalogKey, products.barcode AS productBarcode, products.sku AS productSku,
        products.name AS productName, CAST(supplier_products.supplier_id AS TEXT) AS sourceSupplierId,
        CAST(supplier_products.product_id AS TEXT) AS sourceProductId
      FROM supplier_products JOIN suppliers ON suppliers.id = supplier_products.supplier_id
        JOIN products ON products.id = supplier_products.product_id`,
    touched: touchedLinks,
  }),
  tableSource('vendors', 'vendors', 5000),
  tableSource('paymentMethods', 'payment_methods', 500),
  tableSource('reminders', 'reminders', 50_000),
  tableSource('accounts', 'accounts', 200_000, { purged: 'accounts' }),
  wholeList(
    'restaurantTables',
    ['restaurant_tables', 'restaurant_table_items', 'table_partial_payments'],
    hostRestaurantTablesSnapshot,
  ),
  {
    section: 'purchaseList',
    touched: (_, changes) => [...(changes.get('purchase_list_items') ?? [])],
    *rows(_, ids) {
      // A product may stand there in several sizes.
      const own = (row: PurchaseListRow): SentRow => ({ ...row, sourceMasterId: String(row.list_id) })
      if (ids !== 'all') {
        yield listedRows('item.id IN (SELECT value FROM json_each(?))', JSON.stringify(ids)).map(own)
        return
      }
      const read = (after: number, limit: number) => listedRows('item.id > ? ORDER BY item.id LIMIT ?', after, limit)
      for (const rows of inPages(10_000, ({ list_id }) => list_id, read)) yield rows.map(own)
    },
  },
]

/** A link names its supplier and its product, and changes with them. */
function touchedLinks(db: Db, changes: Changes): number[] {
  const [links, suppliers, products] = ['supplier_products', 'suppliers', 'products'].map(table => [
    ...(changes.get(table) ?? []),
  ])
  if (!suppliers!.length && !products!.length) return links!
  const others = statement<{ id: number }>(
    db,
    `SELECT id FROM supplier_products WHERE supplier_id IN (SELECT value FROM json_each(?))
       OR product_id IN (SELECT value FROM json_each(?))`,
  ).all(JSON.stringify(suppliers), JSON.stringify(products))
  return [...new Set([...links!, ...others.map(({ id }) => id)])]
}
