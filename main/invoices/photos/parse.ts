import { productNameKey } from '../../../common/catalog/keys'
import { documentOf } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import type { InvoicePhotoItem, InvoicePhotoParseResult, PhotoSupplier } from '../../../common/purchasing/form'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { usable } from '../../stock/suppliers/picker'
import { selectedPages } from './pages'
import { readInvoicePhotos } from './text/draft'

const longestText = 100_000

type SentPage = { id?: unknown; text?: unknown }

/** Reads all pages as one invoice, and looks for its supplier and its goods among those that the shop knows. */
export function parsePhotoPages({ pages: sent }: { pages?: readonly SentPage[] } = {}): InvoicePhotoParseResult {
  const pages: readonly SentPage[] = Array.isArray(sent) ? sent : []
  const chosen = selectedPages(pages.map(({ id }) => id))
  // What the operator sees counts, be it nothing.
  const texts = chosen.map(({ text }, at) => textOf(pages[at]!.text ?? text).slice(0, longestText))
  // What was typed is there again when the same photos are chosen once more.
  for (const [at, text] of texts.entries()) if (text) Object.assign(chosen[at]!, { text, read: true, error: '' })
  const { items, ...read } = readInvoicePhotos(texts)
  return {
    ...read,
    items: items.map(withProduct),
    supplier: supplierOf(read.draft.issuerDocument),
    pageIds: chosen.map(({ id }) => id),
  }
}

/** Only if there is no doubt who it is. */
function supplierOf(document: string): PhotoSupplier | null {
  if (!document) return null
  const all = statement<PhotoSupplier>(state.db, `SELECT id, name, document FROM suppliers WHERE ${usable}`).all()
  const [supplier, ...others] = all.filter(supplier => documentOf(supplier.document) === document)
  return supplier && !others.length ? supplier : null
}

type Product = { id: number; name: string; unit: string | null }

function withProduct(item: InvoicePhotoItem): InvoicePhotoItem {
  const [product, ...others] = statement<Product>(
    state.db,
    `SELECT id, name, unit FROM products
     WHERE active = 1 AND COALESCE(deleted_at, '') = ''
       AND ((@barcode <> '' AND barcode = @barcode) OR pdv_product_name_key(name) = @name) LIMIT 2`,
  ).all({ barcode: item.barcode, name: productNameKey(item.description) })
  if (!product || others.length) return item
  const unit = textOf(product.unit) || 'UN'
  return {
    ...item,
    productId: product.id,
    productSearch: product.name,
    matchedProductUnit: unit,
    needsReview: item.needsReview || unit.toLowerCase() !== item.unit.toLowerCase(),
  }
}
