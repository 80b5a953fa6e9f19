import { textOf } from '../../../common/pricing/fields'
import { foldSearchText } from '../../../common/text'
import type { Db } from '../../database/connection'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'

/** A product that is for sale, as the search sees it. */
export type SearchEntry = {
  id: number
  /** Sorts "Item 2" before "Item 10". */
  order: string
  /** Name, codes, category, brand and variants, folded. The name comes first. */
  text: string
  category: string
  collection: string
  gender: string
}

type Row = {
  id: number
  natural_sort_key: string
  name: string
  codes: string | null
  category: string | null
  brand: string | null
  variants: string | null
  fashion_collection: string | null
  fashion_gender: string | null
}

type Index = { db: Db; seq: number; entries: SearchEntry[] }
let index: Index | null = null

const read = (db: Db, which: string, ids: readonly number[] = []): SearchEntry[] =>
  statement<Row>(
    db,
    `SELECT id, natural_sort_key, name, category, brand, fashion_collection, fashion_gender,
       concat_ws(char(9), barcode, sku, scale_code, sale_unit_barcode, sale_package_barcode) AS codes,
       (SELECT group_concat(concat_ws(char(10), v.name, v.sku, v.barcode), char(10)) FROM product_variants v
        WHERE v.product_id = products.id AND v.active = 1) AS variants
     FROM products WHERE ${which} AND active = 1 AND COALESCE(deleted_at, '') = '' ORDER BY natural_sort_key, id`,
  )
    .all(...(ids.length ? [JSON.stringify(ids)] : []))
    .map(entryOf)

/** Folding is most of the work, so each product is folded once; its codes stand between tabs. */
function entryOf(row: Row): SearchEntry {
  const { name, codes, category, brand, variants } = row
  const text = foldSearchText(`${name}\n\t${codes ?? ''}\t\n${category ?? ''}\n${brand ?? ''}\n${variants ?? ''}`)
  return {
    id: row.id,
    order: row.natural_sort_key,
    text,
    category: textOf(row.category),
    collection: textOf(row.fashion_collection),
    gender: textOf(row.fashion_gender),
  }
}

export const hasCode = (entry: SearchEntry, code: string): boolean => entry.text.includes(`\t${code}\t`)

/** Above this many changes, as after an import, reading everything again is quicker. */
const mostSingleChanges = 2000

/** Every product for sale in the order of the grid, brought up to date by what changed since the last search. */
export function searchEntries(): readonly SearchEntry[] {
  const { db } = state
  const last = statement<{ seq: number }>(db, 'SELECT COALESCE(max(seq), 0) AS seq FROM pos_search_changes').get()!.seq
  if (index?.db === db && index.seq === last) return index.entries

  const changed =
    index?.db === db
      ? statement<{ id: number }>(db, 'SELECT product_id AS id FROM pos_search_changes WHERE seq > ?').all(index.seq)
      : null
  const entries =
    index && changed && changed.length <= mostSingleChanges
      ? merged(
          index.entries,
          changed.map(({ id }) => id),
          db,
        )
      : read(db, 'TRUE')
  // What is read within a transaction may still be taken back.
  if (!db.inTransaction) index = { db, seq: last, entries }
  return entries
}

function merged(entries: readonly SearchEntry[], changed: readonly number[], db: Db): SearchEntry[] {
  const gone = new Set(changed)
  const fresh = read(db, 'id IN (SELECT value FROM json_each(?))', changed)
  const result: SearchEntry[] = []
  let next = 0
  for (const entry of entries) {
    if (gone.has(entry.id)) continue
    while (next < fresh.length && before(fresh[next]!, entry)) result.push(fresh[next++]!)
    result.push(entry)
  }
  return [...result, ...fresh.slice(next)]
}

// By code units, as the database compares texts of one case without accents.
const before = (one: SearchEntry, other: SearchEntry) =>
  one.order < other.order || (one.order === other.order && one.id < other.id)

export const forgetSearchIndex = (): void => {
  index = null
}

/** The products whose text holds every word, in the order of the grid. */
export function matchingEntries(search: string, fits: (entry: SearchEntry) => boolean = () => true): SearchEntry[] {
  const words = foldSearchText(search).split(/\s+/).filter(Boolean)
  return searchEntries().filter(entry => words.every(word => entry.text.includes(word)) && fits(entry))
}
