/*
 * Ties products to supplier invoices in two ways, by adding invoice lists to rows already read and
 * by narrowing a product query, and gathers the prices to compare. The first two share the SQL
 * fragments below, so a row's list and the filter agree on which invoices count and on which date.
 * The fragments rely on the aliases i and l, which both queries must keep. The price snapshot
 * reads the product and its combos, not the invoices.
 */
import type { PurchaseInvoiceLink } from '../../common/catalog/records'
import { wholeDate } from '../../common/dates'
import { idOf, numberOf } from '../../common/fields'
import { statement } from '../database/statements'
import { state } from '../frame/state'
import { combosUsing } from './combos'
import { type ProductRow, productById } from './product-rows'
import { componentsOf } from './recipes'

/**
 * An invoice whose import code is null, empty or only spaces counts neither in the lists nor in
 * the filter.
 */
const imported = "trim(COALESCE(i.import_code, '')) <> ''"
const linkDate = "COALESCE(NULLIF(i.imported_at, ''), l.linked_at)"

/** The supplier invoices by which products came into the catalog or changed, the newest first. */
function purchaseInvoiceLinksForProductIds(ids: readonly unknown[]): Map<number, PurchaseInvoiceLink[]> {
  const wanted = [...new Set(ids.map(idOf).filter(Boolean))]
  // Each wanted id has its list before the query runs, and the query returns no other product, so
  // the lookup below can't miss.
  const links = new Map<number, PurchaseInvoiceLink[]>(wanted.map(id => [id, []]))
  if (!wanted.length) return links
  const rows = statement<PurchaseInvoiceLink & { productId: number }>(
    state.db,
    `SELECT l.product_id AS productId, i.id AS invoiceId, i.import_code AS importCode, i.imported_at AS importedAt,
       l.linked_at AS linkedAt, i.issue_date AS issueDate, i.access_key AS accessKey, i.number, i.series,
       COALESCE(s.name, i.issuer_name, '') AS supplierName, l.effect
     FROM purchase_invoice_product_links l JOIN purchase_invoices i ON i.id = l.purchase_invoice_id
     LEFT JOIN suppliers s ON s.id = i.supplier_id
     WHERE l.product_id IN (SELECT value FROM json_each(?)) AND ${imported} ORDER BY ${linkDate} DESC, i.id DESC`,
  ).all(JSON.stringify(wanted))
  for (const { productId, ...link } of rows) links.get(productId)!.push(link)
  return links
}

/** Adds to rows that were read for this answer alone. */
export function decorateProductsWithPurchaseInvoices<Row extends { id: number }>(rows: readonly Row[]) {
  const links = purchaseInvoiceLinksForProductIds(rows.map(({ id }) => id))
  return rows.map(row => {
    const own = links.get(row.id) ?? []
    // The caller's own row objects are changed; only the array is new.
    return Object.assign(row, { purchase_invoice_links: own, purchase_invoice_count: own.length })
  })
}

export type InvoiceFilter = { invoice_ids?: unknown; invoice_date_from?: unknown; invoice_date_to?: unknown }

/** Adds to a list of products' conditions that a product came with one of these invoices or within these dates. */
export function appendProductInvoiceFilter(
  conditions: string[],
  values: Record<string, unknown>,
  filter: InvoiceFilter,
): void {
  const ids = Array.isArray(filter.invoice_ids)
    ? [...new Set(filter.invoice_ids.map(numberOf).filter(Boolean))].slice(0, 100)
    : []
  // A part with an empty value drops out together with its SQL, so [5, 5, 0] gives the ids [5],
  // and no ids at all give no condition.
  const parts = [
    {
      name: 'invoiceIds',
      value: ids.length ? JSON.stringify(ids) : '',
      sql: 'i.id IN (SELECT value FROM json_each(@invoiceIds))',
    },
    {
      name: 'invoiceFrom',
      value: wholeDate(filter.invoice_date_from),
      sql: `substr(${linkDate}, 1, 10) >= @invoiceFrom`,
    },
    { name: 'invoiceTo', value: wholeDate(filter.invoice_date_to), sql: `substr(${linkDate}, 1, 10) <= @invoiceTo` },
  ].filter(({ value }) => value)
  // Without criteria the list stays whole, products without an invoice included.
  if (!parts.length) return
  for (const { name, value } of parts) values[name] = value
  // One and the same invoice must meet all the parts. The caller's query must know the table as
  // products.
  conditions.push(
    `products.id IN (SELECT l.product_id FROM purchase_invoice_product_links l
       JOIN purchase_invoices i ON i.id = l.purchase_invoice_id
       WHERE ${[imported, ...parts.map(({ sql }) => sql)].join(' AND ')})`,
  )
}

/** What the review of a supplier invoice compares: the product's prices and the combos that it goes into. */
export function invoicePriceSnapshot(product: ProductRow) {
  const boxes = product.fraction_sale_enabled === 1
  const combos = combosUsing([product.id]).flatMap(id => {
    const combo = productById(id)
    // Combos that are inactive or deleted are left out.
    if (combo?.active !== 1 || combo.deleted_at) return []
    const parts = componentsOf(combo)
    const own = parts.find(part => part.componentProductId === product.id)
    if (!own) return []
    const components = parts.map(({ componentName, quantity, unit }) => {
      return { name: componentName || 'Produto vinculado', quantity, unit }
    })
    return [{ id, name: combo.name, price: combo.price, quantity: own.quantity, unit: own.unit, components }]
  })
  // For a fractioned product with price 30, a unit price of 2.5 is used as it is, while 0 falls
  // back to 30.
  return {
    unitPrice: boxes ? product.sale_unit_price || product.price : product.price,
    packagePrice: boxes ? product.sale_package_price : 0,
    combos,
  }
}
