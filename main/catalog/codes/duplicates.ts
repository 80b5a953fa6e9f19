import { productCodeKey } from '../../../common/catalog/keys'
import type { CodeConflict, CodeConflictGroup } from '../../../common/catalog/records'
import { textOf } from '../../../common/fields'
import { readByCatalog } from '../../database/caches/catalog-revision'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { ProductRow } from '../product-rows'
import { codeFields } from './schema'

type Row = Pick<ProductRow, 'id' | 'name' | 'sku' | 'barcode' | 'scale_code' | 'active'>

export type CodeSummary = {
  groups: CodeConflictGroup[]
  /** For each product, the codes that it shares and with whom. */
  byProduct: Map<number, CodeConflictGroup[]>
  count: number
}

/** The codes that older versions gave to several products, so that the shop can put them right. */
export const codeConflicts = (): CodeSummary =>
  readByCatalog(state.db, 'product-code-conflicts', () => summarize(productsWithSharedCodes()))

/** Counting over the indexes spares reading a catalog in which, nearly always, no code is double. */
function productsWithSharedCodes(): Row[] {
  const shared = codeFields.map(({ field }) => {
    const key = `pdv_product_code_key(${field}, '${field}')`
    const condition = `COALESCE(deleted_at, '') = '' AND ${field} <> ''`
    return `SELECT id FROM products WHERE ${condition} AND ${key} IN (
      SELECT ${key} FROM products WHERE ${condition} GROUP BY ${key} HAVING count(*) > 1)`
  })
  return statement<Row>(
    state.db,
    `SELECT id, name, sku, barcode, scale_code, active FROM products
     WHERE id IN (${shared.join(' UNION ALL ')}) ORDER BY natural_sort_key, id`,
  ).all()
}

function summarize(rows: readonly Row[]): CodeSummary {
  const groups: CodeConflictGroup[] = []
  for (const { field, label } of codeFields) {
    const byKey = new Map<string, CodeConflict[]>()
    for (const row of rows) {
      const key = row[field] ? productCodeKey(row[field], field) : ''
      if (!key) continue
      const product = { id: row.id, name: row.name, sku: textOf(row.sku), active: row.active, code: textOf(row[field]) }
      const known = byKey.get(key)
      if (known) known.push(product)
      else byKey.set(key, [product])
    }
    for (const products of byKey.values())
      if (products.length > 1) groups.push({ field, label, code: products[0]!.code, products })
  }
  const byProduct = new Map<number, CodeConflictGroup[]>()
  for (const group of groups)
    for (const { id } of group.products) {
      const shared = { ...group, products: group.products.filter(other => other.id !== id) }
      byProduct.set(id, [...(byProduct.get(id) ?? []), shared])
    }
  return { groups, byProduct, count: byProduct.size }
}
