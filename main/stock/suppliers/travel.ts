/*
 * Describes how suppliers and their links to products are exchanged between computers. Suppliers
 * are recognised by document or name. A link is read together with the names and codes of both its
 * ends, since its row ids mean something only on this computer. Changes to a supplier or product
 * are traced to the links that mention them, and incoming links are handed to
 * linkSupplierProducts.
 */
import { documentOf } from '../../../common/documents'
import { type Fields, textOf } from '../../../common/fields'
import { supplierProducts, suppliers } from '../../database/schema/stock'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { Changes, MasterKind, OwnLists, Source } from '../../sync/people/master/travel'
import { linkSupplierProducts } from './host-links'

export const supplierSource: Source = { section: 'suppliers', table: suppliers, most: 10_000 }

export const supplierKind: MasterKind = {
  section: 'suppliers',
  table: suppliers,
  label: 'name',
  signColumns: ['name', 'document'],
  // The document comes first where there is one, and the name follows in small letters, so "Serra"
  // and "SERRA" give the same sign. Without a document the name stands alone.
  signs(row) {
    const document = documentOf(row.document)
    return [...(document ? [{ by: ['document', document] }] : []), { by: ['name', textOf(row.name).toLowerCase()] }]
  },
}

/** Which supplier sells which product. A product has no number that all computers share: the link says what it is. */
export const supplierProductSource: Source = {
  section: 'supplierProducts',
  table: supplierProducts,
  most: 200_000,
  // The condition becomes part of the SQL and must name its table with each column, as the joined
  // tables share names such as id.
  read: (condition, ...values) =>
    statement<Fields>(
      state.db,
      `SELECT supplier_products.*, suppliers.name AS supplierName, suppliers.document AS supplierDocument,
         products.cloud_sync_key AS catalogKey, products.barcode AS productBarcode, products.sku AS productSku,
         products.name AS productName, CAST(supplier_products.supplier_id AS TEXT) AS sourceSupplierId,
         CAST(supplier_products.product_id AS TEXT) AS sourceProductId
       FROM supplier_products JOIN suppliers ON suppliers.id = supplier_products.supplier_id
         JOIN products ON products.id = supplier_products.product_id
       WHERE ${condition}`,
    ).all(...values),
  madeOf: {
    // The rest of a product travels with the catalog, and its stock changes with every sale.
    watched: { suppliers: [], products: ['name', 'barcode', 'sku', 'cloud_sync_key', 'active', 'deleted_at'] },
    rowsWith: linksOfChanged,
  },
}

/**
 * Each list of ids travels as one JSON value, so the statement stays the same however many there
 * are.
 */
function linksOfChanged(changes: Changes): number[] {
  const [suppliers, products] = ['suppliers', 'products'].map(table => [...(changes.get(table) ?? [])])
  if (!suppliers!.length && !products!.length) return []
  return statement<{ id: number }>(
    state.db,
    `SELECT id FROM supplier_products WHERE supplier_id IN (SELECT value FROM json_each(?))
       OR product_id IN (SELECT value FROM json_each(?))`,
  )
    .all(JSON.stringify(suppliers), JSON.stringify(products))
    .map(({ id }) => id)
}

export const supplierProductLists: OwnLists = {
  *takeOver({ supplierProducts: rows }, { exact, removed }) {
    // When the exchange is exact, rows that aren't a list count as not sent: nothing is linked and
    // both counts are 0. An empty list is still passed on.
    const isMissing = exact && !Array.isArray(rows)
    const links = isMissing ? null : yield* linkSupplierProducts(rows, { exact, removed: removed.supplierProducts })
    return { supplierProducts: links?.applied ?? 0, supplierProductsPending: links?.pending ?? 0 }
  },
}
