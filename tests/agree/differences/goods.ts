/*
 * Compares what the tills and the cloud hold of the goods with the day's books: amounts on the
 * shelves, names and prices, the remaining columns, and the pictures. The generators read each
 * database directly and yield one sentence for a difference, so an empty result means agreement.
 * Pictures come last and asynchronously, since each till first gets the chance to fetch what it
 * lacks.
 */
import { existsSync, readFileSync } from 'node:fs'
import { vi } from 'vitest'
import { sha256 } from '../../photo-shop'
import { whole } from '../books'
import type { Day } from '../day'
import { millilitres } from '../goods'
import { inCloud, type Row, rowsOf, said } from './read'

const same = (figures: readonly unknown[]) => new Set(figures.map(said)).size === 1

export function* stock(day: Day): Generator<string> {
  const onShelves = (rows: readonly Row[]) =>
    new Map(
      rows.map(({ sku, stock, stock_in_use }) => {
        // Goods sold by volume are compared in millilitres: with 1000 to a bottle, 3 in stock and
        // 250 in use, 3 * 1000 - 250 = 2750.
        const holds = millilitres[String(sku)]
        return [sku, whole(holds ? Number(stock) * holds - Number(stock_in_use) : Number(stock))]
      }),
    )
  // Products and sizes share one map by sku, as they share `shelves` in the books. The cloud's is
  // the last entry, after those of the tills.
  const everywhere = [
    ...day.tills.map(till =>
      onShelves(
        rowsOf(
          till,
          'SELECT sku, stock, stock_in_use FROM products UNION ALL SELECT sku, stock, 0 FROM product_variants',
        ),
      ),
    ),
    onShelves(inCloud(day).flatMap(product => [product, ...((product.variants as Row[]) ?? [])])),
  ]
  for (const [place, { gone }] of day.books.shelves) {
    if (gone) continue
    const found = everywhere.map(shelves => shelves.get(place))
    const wanted = day.books.mayHold(place)
    // Once all figures are the same, the first stands for them all. A place that nobody has is
    // undefined everywhere, which is the same too, but is not among the wanted figures and so is
    // told.
    if (!same(found) || !wanted.includes(found[0]!)) yield `${place}: ${said(found)} in place of ${wanted}`
  }
}

export function* labels(day: Day): Generator<string> {
  const everywhere = [...day.tills.map(till => rowsOf(till, 'SELECT * FROM products')), inCloud(day)]
  for (const [code, label] of day.books.labels)
    for (const [at, products] of everywhere.entries()) {
      // A product that is missing altogether is told once for each field of its label.
      const found = products.find(({ sku }) => sku === code) ?? {}
      for (const [field, wanted] of Object.entries(label))
        if (found[field] !== wanted) yield `${at + 1}: ${field} of ${code} is ${found[field]} in place of ${wanted}`
    }
}

/** What a computer keeps for itself of a product or a size. */
const ownColumns = /^(id|product_id|supplier_id|cloud_.*|created_at|updated_at|recipe_items_json|image_path)$/

/** Whatever else is written on the goods, every till has it from the Host. */
export function* catalog({ tills }: Day): Generator<string> {
  for (const table of ['products', 'product_variants']) {
    // Rows are paired by their position in the order of sku, so one row missing at a till shifts
    // all that follow and shows up as many differences.
    const [host, ...others] = tills.map(till => rowsOf(till, `SELECT * FROM ${table} WHERE active = 1 ORDER BY sku`))
    for (const [at, rows] of others.entries())
      for (const [index, row] of host!.entries())
        for (const [column, value] of Object.entries(row))
          if (!ownColumns.test(column) && rows[index]?.[column] !== value)
            yield `Computer ${at + 2}: ${column} of ${row.sku} is ${rows[index]?.[column]} in place of ${value}`
  }
}

/** They follow on their own when all else is there, and nobody is served any more. */
export async function photos({ books, tills }: Day): Promise<string[]> {
  const faults: string[] = []
  for (const [at, till] of tills.entries()) {
    vi.spyOn(till.modules.interactionPerformance, 'busy').mockReturnValue(false)
    // At most 20 tries with 50 milliseconds between them, ended early once nothing remains. The
    // pause is real time, because only Date is faked.
    for (let tries = 0; tries < 20 && (await till.modules.repairSharedCatalogImages()).remaining; tries++)
      await new Promise(next => setTimeout(next, 50))
    // Read after the repair, which may have changed the paths.
    const files = new Map(rowsOf(till, 'SELECT sku, image_path FROM products').map(row => [row.sku, row.image_path]))
    for (const [code, wanted] of books.photos) {
      const file = String(files.get(code) ?? '')
      const found = existsSync(file) ? sha256(readFileSync(file)) : 'nothing'
      // The content counts, not the path, which differs between computers. A picture whose goods
      // have no label in the books is passed over.
      if (books.labels.has(code) && found !== wanted)
        faults.push(`Computer ${at + 1}: the photo of ${code} is ${found}`)
    }
  }
  return faults
}
