import { type ExportedProduct, saysAsText } from '../../export/cells'
import { productOrder } from '../../export/order'
import type { PlannedRow } from '../plan/planned-sheet'
import { describes, exportedProduct } from './known-product'
import { nameKey, type ProductIndex } from './product-index'
import type { SheetLine } from './sheet-row'

/** Nobody types more new names at once: that many are another shop's goods. */
const mostRenamed = 2000

/**
 * Goods without a code are known by their names alone, and in an export somebody may have changed those. They are what the
 * catalog has and the sheet no longer names, where the rest of the row still says what is stored. Answers them by new name.
 */
export function* renamedProducts(
  rows: readonly PlannedRow[],
  lineOf: (row: PlannedRow) => SheetLine,
  index: ProductIndex,
): Generator<void, Map<string, number>> {
  const renamed = new Map<string, number>()
  const named = new Set<string>()
  const strangers = new Map<string, SheetLine>()
  for (const row of rows) {
    yield
    const line = lineOf(row)
    const name = line.text('name')
    named.add(nameKey(name))
    if (name && !line.text('sku') && !line.text('barcode') && !index.named(name) && !strangers.has(name))
      strangers.set(name, line)
  }
  if (!strangers.size || strangers.size > mostRenamed) return renamed

  const missing: ExportedProduct[] = []
  for (const id of yield* productOrder()) {
    yield
    const product = exportedProduct(id)
    if (product && !product.sku && !product.barcode && !named.has(nameKey(product.name))) missing.push(product)
    if (missing.length > mostRenamed) return renamed
  }
  // Twins are told apart by their order, as long as none is missing.
  const isOrdered = missing.length === strangers.size
  for (const [name, line] of strangers) {
    const alike: typeof missing = []
    for (const product of missing) {
      yield
      if (saysAsText(name, product.name) || describes(line, product, 'name')) alike.push(product)
      if (alike.length > (isOrdered ? 0 : 1)) break
    }
    if (alike.length !== 1) continue
    renamed.set(name, alike[0]!.id)
    missing.splice(missing.indexOf(alike[0]!), 1)
  }
  return renamed
}
