import { randomBytes } from 'node:crypto'
import { now } from '../ask'
import type { CatalogRow, Company, Json } from '../state'

/**
 * The cloud's panel changes a product, or makes one where no key is given; a new one has the rest from the company's first.
 * The panel allows a code that another product has.
 */
export function changeInPanel(company: Company, { catalogKey, deleted, ...fields }: Json): CatalogRow {
  const known = company.catalog.get(String(catalogKey))
  if (catalogKey && !known) throw new Error(`The cloud knows no product ${catalogKey}.`)
  const [first] = company.catalog.values()
  const empty = { barcode: '', sku: '', scale_code: '', stock: 0, stock_in_use: 0, active: 1, variants: [] }
  const simple = { recipe_enabled: 0, recipe_items_json: '[]', fraction_sale_enabled: 0 }
  const revision = ++company.catalogRevision
  const row: CatalogRow = {
    ...(known ?? { catalogKey: randomBytes(32).toString('hex'), imageUrl: '', imageSha256: '', photos: [] }),
    revision,
    stockRevision: known && !('stock' in fields) ? known.stockRevision : revision,
    deleted: deleted === true,
    updatedAt: now(),
    product: { ...(known?.product ?? { ...first?.product, ...empty, ...simple }), ...fields },
  }
  company.catalog.set(row.catalogKey, row)
  return row
}
